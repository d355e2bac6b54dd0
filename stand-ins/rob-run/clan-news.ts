export interface ClanNews {
  heading?: 'TODAY' | 'YESTERDAY';
  kind?: 'CONFLICT WON' | 'CONFLICT LOST' | 'CLAIM LOST' | 'PROPERTY CLAIM';
  property?: string;
  clock?: string;
}

/**
 * Draws the news of a VUD ODO clan the way the game lays them out, to be read like a screenshot.
 * It needs nothing from around it, so that tests can also run it inside a page of the app.
 */
export function drawClanNews(news: readonly ClanNews[]): HTMLCanvasElement {
  const left = 120;
  const headingHeight = 84;
  const entryHeight = 96;
  const canvas = document.createElement('canvas');
  canvas.width = 1100;
  canvas.height = news.reduce(
    (height, { heading }) => height + (heading ? headingHeight : entryHeight),
    90,
  );
  const context = canvas.getContext('2d')!;

  function write(text: string, x: number, y: number, font: string, colour: string) {
    context.font = `${font} "Liberation Sans", Arial, sans-serif`;
    context.fillStyle = colour;
    context.fillText(text, x, y);
  }

  function sentence({ kind, property }: ClanNews) {
    switch (kind) {
      case 'CONFLICT WON':
        return `The conflict for property ${property} ended in victory.`;
      case 'CONFLICT LOST':
        return `The conflict for property ${property} ended in defeat.`;
      case 'CLAIM LOST':
        return `The claim for property ${property} lost to a rival clan.`;
      default:
        return `Your clan claims property ${property}`;
    }
  }

  context.fillStyle = '#15181d';
  context.fillRect(0, 0, canvas.width, canvas.height);
  write("What's New", 40, 54, 'bold 34px', '#e9e4d8');
  let y = 90;
  for (const entry of news) {
    if (entry.heading) {
      write(entry.heading, 40, y + 42, 'bold 26px', '#b9b3a4');
      y += headingHeight;
      continue;
    }
    write(entry.kind ?? '', left, y + 36, 'bold 30px', '#f2c14e');
    write(sentence(entry), left, y + 74, '24px', '#d9d9d9');
    context.save();
    context.translate(left - 31, y + 28);
    context.rotate(-Math.PI / 2);
    context.textAlign = 'center';
    write(entry.clock ?? '', 0, 0, '19px', '#d9d9d9');
    context.restore();
    y += entryHeight;
  }
  return canvas;
}
