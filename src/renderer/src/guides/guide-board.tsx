import type { GuideDrawing, GuideNode } from '@/shared/aion2-guides/snapshot';

const CELL = 20;
const PICTURE = 15 * CELL;
const BOX_INSET = 3;

const NEXT = '#fbbf24';
const COMPLETED = { fill: '#12584a', stroke: '#12584a' };
const REMAINING = { fill: '#3a3f8c', stroke: '#818cf8' };
const OTHER = { fill: '#283341', stroke: '#506070' };

function centre({ row, col }: GuideNode) {
  return { x: (col - 0.5) * CELL, y: (row - 0.5) * CELL };
}

/** The next click may begin anywhere on the board: no line leads there. */
function lineTo(node: GuideNode, index: number, path: readonly GuideNode[]) {
  const last = path[index - 1];
  const steps = last && Math.abs(last.row - node.row) + Math.abs(last.col - node.col);
  const { x, y } = centre(node);
  return `${steps === 1 ? 'L' : 'M'}${x} ${y}`;
}

interface GuideBoardProps {
  /** Where and whether it shows is up to whoever draws it. */
  drawing: Omit<GuideDrawing, 'calibration' | 'visible'>;
  /** The nodes to click, in order; without them every current node has a number. */
  clickNodeIds?: readonly string[];
  /** Draws the whole board in place of the game's, not only what lies over it. */
  simulated?: boolean;
}

/** A small picture of one board of a guide. */
export function GuideBoard({ drawing, clickNodeIds, simulated = false }: GuideBoardProps) {
  const { snapshot, boardId, showRemaining, completedNodeIds, currentNodeIds } = drawing;
  const board = snapshot.boards.find(({ id }) => id === boardId);
  if (!board) return null;

  const completed = new Set(completedNodeIds);
  const current = new Set(currentNodeIds);
  const steps = new Map((clickNodeIds ?? currentNodeIds).map((id, index) => [id, index + 1]));
  const byId = new Map(board.nodes.map((node) => [node.id, node]));
  const path = currentNodeIds.flatMap((id) => byId.get(id) ?? []);

  return (
    <svg
      role="img"
      aria-label={`Guide path on ${boardId}`}
      viewBox={`0 0 ${PICTURE} ${PICTURE}`}
      className="pointer-events-none block size-full"
    >
      {simulated && <rect width={PICTURE} height={PICTURE} fill="#0e141b" />}
      <path
        d={path.map(lineTo).join('')}
        fill="none"
        stroke={NEXT}
        strokeWidth={2}
        opacity={0.85}
      />
      {board.nodes.map((node) => {
        const active = current.has(node.id) && !completed.has(node.id);
        const remaining = node.target && !completed.has(node.id) && showRemaining;
        if (!simulated && !active && !remaining) return null;
        const step = active ? steps.get(node.id) : undefined;
        const colours = remaining ? REMAINING : OTHER;
        const fill = completed.has(node.id) ? COMPLETED.fill : colours.fill;
        const { x, y } = centre(node);
        return (
          <g key={node.id} opacity={active || simulated ? 1 : 0.35}>
            <rect
              x={x - CELL / 2 + BOX_INSET}
              y={y - CELL / 2 + BOX_INSET}
              width={CELL - 2 * BOX_INSET}
              height={CELL - 2 * BOX_INSET}
              rx={2}
              fill={simulated ? fill : 'none'}
              stroke={active ? NEXT : colours.stroke}
              strokeWidth={step ? 2 : 1}
            />
            {step && (
              <text x={x} y={y + 3} textAnchor="middle" fontSize={8} fill={NEXT}>
                {step}
              </text>
            )}
          </g>
        );
      })}
    </svg>
  );
}

interface GuideBoardLegendProps {
  path: boolean;
  owned?: boolean;
}

export function GuideBoardLegend({ path, owned = path }: GuideBoardLegendProps) {
  const entries = [
    owned && { label: 'You have it', ...COMPLETED },
    { label: 'In this guide, not taken', ...REMAINING },
    { label: 'Not in this guide', ...OTHER },
    path && {
      label: 'Next: click the numbers in order, the rest come with them',
      fill: OTHER.fill,
      stroke: NEXT,
    },
  ];
  return (
    <ul aria-label="Board legend" className="flex flex-wrap gap-x-3 gap-y-1 text-faint text-xs">
      {entries.map(
        (entry) =>
          entry && (
            <li key={entry.label} className="flex items-start gap-1.5">
              <span
                aria-hidden
                className="mt-0.5 size-3 shrink-0 rounded-xs border"
                style={{ background: entry.fill, borderColor: entry.stroke }}
              />
              {entry.label}
            </li>
          ),
      )}
    </ul>
  );
}
