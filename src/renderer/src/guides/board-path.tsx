import type { Acquisition } from '@/lib/aion2-guides/guide';
import type { GuideBoard, GuideNode } from '@/shared/aion2-guides/snapshot';
import { guideBoardLabel } from './guide-labels';
import type { BoardFrame } from './guide-overlay-settings';

const CELL = 100;
/** The share of its cell that a node's box covers. */
const NODE_FILL = 0.8;
const BOX = CELL * NODE_FILL;

const EDGE = 'rgb(0 0 0 / 0.85)';
const NEXT = '#fbbf24';
const LATER = '#a5b4fc';
const CELLS = '#ffffff';

/** The square of cells that a board's nodes lie in. */
export function boardSpan(nodes: readonly GuideNode[]) {
  const rows = nodes.map(({ row }) => row);
  const cols = nodes.map(({ col }) => col);
  const left = Math.min(...cols);
  const top = Math.min(...rows);
  return { left, top, cells: Math.max(Math.max(...cols) - left, Math.max(...rows) - top) + 1 };
}

interface BoxProps {
  corner: { x: number; y: number };
  colour: string;
  width: number;
  className?: string;
}

function Box({ corner, colour, width, className }: BoxProps) {
  return (
    <rect
      {...corner}
      width={BOX}
      height={BOX}
      rx={10}
      fill="none"
      stroke={colour}
      strokeWidth={width}
      className={className}
    />
  );
}

function Ring({ opacity, ...box }: BoxProps & { opacity: number }) {
  return (
    <g opacity={opacity}>
      <Box {...box} colour={EDGE} width={box.width + 4} />
      <Box {...box} />
    </g>
  );
}

/** A node to click, with its place in the order. */
function Click({ corner, number }: { corner: BoxProps['corner']; number: number }) {
  const x = corner.x + 4;
  const y = corner.y + 4;
  return (
    <>
      <Ring corner={corner} colour={NEXT} width={5} opacity={1} />
      {number === 1 && <Box corner={corner} colour={NEXT} width={5} className="bv-next-click" />}
      <circle cx={x} cy={y} r={17} fill={NEXT} stroke={EDGE} strokeWidth={3} />
      <text
        x={x}
        y={y + 7}
        textAnchor="middle"
        fontSize={number > 9 ? 19 : 22}
        fontWeight={700}
        fill="#111111"
      >
        {number}
      </text>
    </>
  );
}

interface BoardPathProps {
  board: GuideBoard;
  frame: BoardFrame;
  acquisitions: readonly Acquisition[];
  laterNodeIds: ReadonlySet<string>;
  aligning: boolean;
}

/** The next clicks, drawn where the game has its own board. */
export function BoardPath({ board, frame, acquisitions, laterNodeIds, aligning }: BoardPathProps) {
  const { left, top, cells } = boardSpan(board.nodes);
  const side = cells * CELL;
  const byId = new Map(board.nodes.map((node) => [node.id, node]));
  const clicks = new Map(
    acquisitions.map(({ destinationId }, index) => [destinationId, index + 1]),
  );
  const onTheWay = new Set(acquisitions.flatMap(({ nodeIds }) => nodeIds));

  function route({ fromId, nodeIds }: Acquisition) {
    const nodes = [fromId, ...nodeIds].flatMap((id) => byId.get(id) ?? []);
    return nodes
      .map(({ row, col }) => `${(col - left + 0.5) * CELL},${(row - top + 0.5) * CELL}`)
      .join(' ');
  }

  function mark({ id, row, col }: GuideNode) {
    const inset = (CELL - BOX) / 2;
    const corner = { x: (col - left) * CELL + inset, y: (row - top) * CELL + inset };
    const number = clicks.get(id);
    if (number) return <Click key={id} corner={corner} number={number} />;
    const ring = onTheWay.has(id)
      ? { colour: NEXT, width: 3, opacity: 0.95 }
      : laterNodeIds.has(id)
        ? { colour: LATER, width: 3, opacity: 0.85 }
        : aligning && { colour: CELLS, width: 2, opacity: 0.45 };
    return ring && <Ring key={id} corner={corner} {...ring} />;
  }

  return (
    <svg
      role="img"
      aria-label={`Guide path on ${guideBoardLabel(board.id)}`}
      viewBox={`0 0 ${side} ${side}`}
      className="pointer-events-none fixed overflow-visible"
      style={{ left: frame.x, top: frame.y, width: frame.size, height: frame.size }}
    >
      {aligning && (
        <rect
          width={side}
          height={side}
          fill="none"
          stroke={CELLS}
          strokeWidth={3}
          strokeDasharray="14 10"
          opacity={0.9}
        />
      )}
      {acquisitions.map((click) => (
        <g key={click.destinationId} fill="none" strokeLinejoin="round">
          <polyline points={route(click)} stroke={EDGE} strokeWidth={9} opacity={0.5} />
          <polyline
            points={route(click)}
            stroke={NEXT}
            strokeWidth={4}
            strokeDasharray="10 8"
            opacity={0.8}
          />
        </g>
      ))}
      {board.nodes.map(mark)}
    </svg>
  );
}
