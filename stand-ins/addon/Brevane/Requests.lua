-- What the player asks of the guild. The game can't reach it, so the app does once it has saved.
local _, Brevane = ...

function Brevane.Request(kind, fields)
	local intents = BrevaneDB.intents
	BrevaneDB.requests = (BrevaneDB.requests or 0) + 1
	local intent = { id = time() .. "-" .. BrevaneDB.requests, at = time(), kind = kind }
	intent.character = UnitName("player")
	for key, value in pairs(fields) do
		intent[key] = value
	end
	intents[#intents + 1] = intent
	return intent.id
end

-- Drops the requests that the app has answered, and tells the player how they ended.
function Brevane.TakeResults()
	local results = {}
	for _, result in ipairs(BrevaneGuildData and BrevaneGuildData.intentResults or {}) do
		results[result.id] = result
	end
	local waiting = {}
	for _, intent in ipairs(BrevaneDB.intents) do
		local result = results[intent.id]
		if result then
			print(result.message)
		else
			waiting[#waiting + 1] = intent
		end
	end
	BrevaneDB.intents = waiting
end
