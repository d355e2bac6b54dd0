-- What the Brevane app has written for the game. Each table is nil until it has.
local _, Brevane = ...

function Brevane.Guild()
	return BrevaneGuildData
end

function Brevane.Member(name)
	for _, member in ipairs(BrevaneGuildData and BrevaneGuildData.members or {}) do
		if member.name == name then
			return member
		end
	end
end

-- Everyone who reserved an item in one of the raids around now.
function Brevane.ReservedBy(itemId)
	local players = {}
	for _, raid in ipairs(BrevaneReservations and BrevaneReservations.raids or {}) do
		for _, player in ipairs(raid.reserves[itemId] or {}) do
			players[#players + 1] = player
		end
	end
	return players
end
