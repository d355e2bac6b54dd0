/** Draws the news of a VUD ODO clan the way the game lays them out, to be read like a screenshot. */

export interface ClanNews {
  heading?: 'TODAY' | 'YESTERDAY';
  kind?: 'CONFLICT WON' | 'CONFLICT LOST' | 'CLAIM LOST' | 'PROPERTY CLAIM';
  property?: string;
  clock?: string;
}

const SENTENCES = {
  'CONFLICT WON': (property: string) => `The conflict for property ${property} ended in victory.`,
  'CONFLICT LOST': (property: string) => `The conflict for property ${property} ended in defeat.`,
  'CLAIM LOST': (property: string) => `The claim for property ${property} lost to a rival clan.`,
  'PROPERTY CLAIM': (property: string) => `Your clan claims property ${property}`,
};

const WIDTH = 1100;
const LEFT = 120;
const HEADING_HEIGHT = 84;
const ENTRY_HEIGHT = 96;

export function drawClanNews(news: readonly ClanNews[]): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = news.reduce(
    (height, { heading }) => height + (heading ? HEADING_HEIGHT : ENTRY_HEIGHT),
    90,
  );
  const context = canvas.getContext('2d')!;

  function write(text: string, x: number, y: number, font: string, colour: string) {
    context.font = `${font} "Liberation Sans", Arial, sans-serif`;
    context.fillStyle = colour;
    context.fillText(text, x, y);
  }

  context.fillStyle = '#15181d';
  context.fillRect(0, 0, canvas.width, canvas.height);
  write("What's New", 40, 54, 'bold 34px', '#e9e4d8');
  let y = 90;
  for (const { heading, kind, property = '', clock = '' } of news) {
    if (heading) {
      write(heading, 40, y + 42, 'bold 26px', '#b9b3a4');
      y += HEADING_HEIGHT;
      continue;
    }
    if (!kind) continue;
    write(kind, LEFT, y + 36, 'bold 30px', '#f2c14e');
    write(SENTENCES[kind](property), LEFT, y + 74, '24px', '#d9d9d9');
    context.save();
    context.translate(LEFT - 31, y + 28);
    context.rotate(-Math.PI / 2);
    context.textAlign = 'center';
    write(clock, 0, 0, '19px', '#d9d9d9');
    context.restore();
    y += ENTRY_HEIGHT;
  }
  return canvas;
}

export async function clanNewsFile(news: readonly ClanNews[]): Promise<File> {
  const canvas = drawClanNews(news);
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  return new File([png!], 'clan-news.png', { type: 'image/png' });
}
