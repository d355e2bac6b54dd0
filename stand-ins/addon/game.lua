-- The few functions of the game that the addon calls, and how the game saves an addon's tables.
local events = {}

function CreateFrame()
	local frame = {}
	function frame:RegisterEvent(event)
		events[event] = events[event] or {}
		table.insert(events[event], self)
	end
	function frame:SetScript(_, handler)
		self.handler = handler
	end
	return frame
end

function GameEvent(event, ...)
	for _, frame in ipairs(events[event] or {}) do
		frame.handler(frame, event, ...)
	end
end

-- What the player can read.
Chat = {}

function print(text)
	Chat[#Chat + 1] = text
end

time = os.time

function UnitName()
	return GamePlayer.name
end

function UnitClass()
	return GamePlayer.class, GamePlayer.class:upper()
end

function UnitRace()
	return GamePlayer.race, (GamePlayer.race:gsub(" ", ""))
end

function UnitFactionGroup()
	return GamePlayer.faction, GamePlayer.faction
end

function UnitLevel()
	return GamePlayer.level
end

function GetGuildInfo()
	return GamePlayer.guild, GamePlayer.guild and "Member", GamePlayer.guild and 3
end

local escapes = { ["\\"] = "\\\\", ['"'] = '\\"', ["\n"] = "\\n", ["\r"] = "\\r", ["\0"] = "\\000" }

local function quoted(text)
	return '"' .. text:gsub('[\\"\n\r%z]', escapes) .. '"'
end

local function literal(value, indent, write)
	if type(value) == "table" then
		local inner = indent .. "\t"
		write("{\r\n")
		local length = #value
		for position = 1, length do
			write(inner)
			literal(value[position], inner, write)
			write(", -- [" .. position .. "]\r\n")
		end
		for key, field in pairs(value) do
			if type(key) ~= "number" or key < 1 or key > length or key % 1 ~= 0 then
				write(inner .. "[" .. (type(key) == "string" and quoted(key) or tostring(key)) .. "] = ")
				literal(field, inner, write)
				write(",\r\n")
			end
		end
		write(indent .. "}")
	elseif type(value) == "string" then
		write(quoted(value))
	elseif type(value) == "number" then
		write(("%.14g"):format(value))
	elseif type(value) == "function" then
		write("nil --[[ skipped ]]")
	else
		write(tostring(value))
	end
end

-- Texts leave the interpreter in hexadecimal: their bytes are nobody else's business.
function ToHex(text)
	return (text:gsub(".", function(byte)
		return ("%02x"):format(byte:byte())
	end))
end

function SavedVariable(name)
	local parts = { "\r\n" .. name .. " = " }
	literal(_G[name], "", function(part)
		parts[#parts + 1] = part
	end)
	return ToHex(table.concat(parts) .. "\r\n")
end

-- A value as JSON, tables as lists of keys and fields.
function Describe(value)
	if type(value) == "table" then
		local fields = {}
		for key, field in pairs(value) do
			fields[#fields + 1] = "[" .. Describe(key) .. "," .. Describe(field) .. "]"
		end
		return "[" .. table.concat(fields, ",") .. "]"
	elseif type(value) == "string" then
		return '"' .. ToHex(value) .. '"'
	elseif type(value) == "number" then
		return ("%.17g"):format(value)
	end
	return value == nil and "null" or tostring(value)
end
