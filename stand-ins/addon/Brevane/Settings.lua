-- The addon's own settings. The app keeps a copy, which outlives a lost saved file.
local _, Brevane = ...

function Brevane.RestoreSettings()
	for key, value in pairs(BrevaneSettings or {}) do
		if BrevaneDB.settings[key] == nil then
			BrevaneDB.settings[key] = value
		end
	end
end

function Brevane.Set(key, value)
	BrevaneDB.settings[key] = value
	if key == "shareLocation" then
		BrevaneDB.settings.shareLocationAt = time()
	end
end
