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
	local class, classFile = UnitClass("player")
	local race, raceFile = UnitRace("player")
	BrevaneDB.character = {
		name = UnitName("player"),
		faction = UnitFactionGroup("player"),
		race = race,
		raceFile = raceFile,
		classFile = classFile,
		level = UnitLevel("player"),
	}
	local guild, rank, rankIndex = GetGuildInfo("player")
	BrevaneDB.guild = guild and {
		name = guild,
		updatedAt = time(),
		members = {
			{
				name = BrevaneDB.character.name,
				level = BrevaneDB.character.level,
				class = class,
				classFile = classFile,
				rank = rank,
				rankIndex = rankIndex,
				online = true,
			},
		},
	}
	Brevane.RestoreSettings()
	Brevane.TakeResults()
end)
