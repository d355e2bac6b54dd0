const SAVE_BYTES = 20_000_000;
/** So many raids as fit into the file lie within the last month. */
const BETWEEN_RAIDS_S = 1200;

const lines = (count: number, line: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => line(index)).join('');

/** A saved file of the addon like that of someone who raids every evening. */
export function raiderSave(): string {
  const newest = Math.floor(Date.now() / 1000);
  const raid = (index: number) => `["segment-${index}"] = {
["character"] = "Zoë \\"the Wall\\"",
["startedAt"] = ${newest - index * BETWEEN_RAIDS_S},
["instanceId"] = 409,
["rolls"] = {
${lines(50, (roll) => `{\n["player"] = "Ärger${roll}",\n["roll"] = ${roll},\n["low"] = 1,\n["high"] = 100,\n["at"] = ${newest + roll}.25,\n}, -- [${roll + 1}]\n`)}},
["members"] = {
${lines(40, (member) => `["Player${member}"] = {\n["class"] = "MAGE",\n["subgroup"] = ${1 + (member % 8)},\n["firstSeen"] = ${newest},\n["seconds"] = 3600,\n},\n`)}},
},
`;
  const raids = Math.ceil(SAVE_BYTES / raid(0).length);
  return `\nBrevaneDB = {\n["raidLogs"] = {\n${lines(raids, raid)}},\n}\n`;
}
