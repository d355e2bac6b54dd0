import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

const ROOT = join(import.meta.dirname, '../..');
const CATALOGUE =
  /(?:^|\/)((?:data\/(?:wow-forever-recipe-catalog|wow-talents)|src\/lib\/aion2-pets)\/[\w-]+\.json)$/;
const PREFIX = '\0sample:';

const from = (/** @type {string} */ file) =>
  JSON.stringify(join(ROOT, 'stand-ins/catalogues', file));

function recipes(/** @type {string} */ profession) {
  return `
    import { sampleRecipes } from ${from('sample-recipes.ts')};
    const { recipes, items } = sampleRecipes(${JSON.stringify(profession)});
    export default {
      recipes: { ...recipes, ...given.recipes },
      items: { ...items, ...given.items },
    };`;
}

const TALENTS = `
  import { sampleTalents } from ${from('sample-talents.ts')};
  export default Object.fromEntries(
    Object.entries(given).map(([game, revisions]) => [
      game,
      Object.fromEntries(
        Object.entries(revisions).map(([revision, classes]) => [
          revision,
          { ...sampleTalents(revision), ...classes },
        ]),
      ),
    ]),
  );`;

const PETS = `
  import { samplePets } from ${from('sample-pets.ts')};
  export default { ...given, pets: [...samplePets(), ...given.pets] };`;

/**
 * The game's catalogues hold what is known of the game. A build for the local world adds
 * sample records to them, the same that the local world's players know.
 *
 * @type {import('vite').Plugin}
 */
export const sampleCatalogues = {
  name: 'brevane-sample-catalogues',
  enforce: 'pre',
  resolveId(source, importer) {
    const near = source.startsWith('.') && importer;
    const path = near ? join(dirname(importer), source).replaceAll('\\', '/') : source;
    const [, file] = CATALOGUE.exec(path) ?? [];
    return file ? `${PREFIX}${file.slice(0, -'.json'.length)}` : null;
  },
  load(id) {
    if (!id.startsWith(PREFIX)) return null;
    const name = id.slice(PREFIX.length);
    const given = readFileSync(join(ROOT, `${name}.json`), 'utf8');
    const code = () => {
      if (name.startsWith('src/lib/aion2-pets/')) return PETS;
      if (name.startsWith('data/wow-talents/')) return TALENTS;
      return recipes(name.split('/').at(-1) ?? '');
    };
    return `const given = ${given};\n${code()}`;
  },
};
