local name, Brevane = ...
_G.Brevane = Brevane

local frame = CreateFrame("Frame")
frame:RegisterEvent("ADDON_LOADED")
frame:SetScript("OnEvent", function(_, _, loaded)
	if loaded ~= name then
		return
	end
	BrevaneDB = BrevaneDB or {}
	BrevaneDB.intents = BrevaneDB.intents or {}
	BrevaneDB.settings = BrevaneDB.settings or {}
	local _, classFile = UnitClass("player")
	BrevaneDB.character = {
		name = UnitName("player"),
		classFile = classFile,
		level = UnitLevel("player"),
	}
	Brevane.RestoreSettings()
	Brevane.TakeResults()
end)
