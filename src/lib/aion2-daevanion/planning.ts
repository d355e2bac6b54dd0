import type { GuideNode } from '@/shared/aion2-guides/snapshot';

export interface AcquisitionRoute {
  /** The owned node that the route leaves from. */
  fromId: string;
  /** The nodes to take on the way, the destination last. */
  nodeIds: string[];
  /** The nodes of every route that costs as little: the game may take any of them. */
  tiedNodeIds: ReadonlySet<string>;
}

/** In this order equally cheap ways are preferred: from above, the left, the right, below. */
const STEPS = [
  [-1, 0],
  [0, -1],
  [0, 1],
  [1, 0],
] as const;

export function placeKey({ row, col }: Pick<GuideNode, 'row' | 'col'>) {
  return `${row}:${col}`;
}

/** Finds the cheapest ways over a board from the nodes that are owned to any other one. */
export function acquisitionRoutes(nodes: readonly GuideNode[], owned: ReadonlySet<string>) {
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const byPlace = new Map(nodes.map((node) => [placeKey(node), node]));
  const neighbours = new Map(
    nodes.map((node) => [
      node,
      STEPS.flatMap(
        ([rows, cols]) =>
          byPlace.get(placeKey({ row: node.row + rows, col: node.col + cols })) ?? [],
      ),
    ]),
  );
  const around = (node: GuideNode) => neighbours.get(node) ?? [];

  const costs = new Map<GuideNode, number>();
  const reached = nodes.filter(({ id }) => owned.has(id));
  for (const node of reached) costs.set(node, 0);
  // Grows while it is walked: a node comes again whenever a cheaper way to it turns up.
  for (const node of reached) {
    for (const next of around(node)) {
      const cost = costs.get(node)! + next.cost;
      if (owned.has(next.id) || cost >= (costs.get(next) ?? Number.POSITIVE_INFINITY)) continue;
      costs.set(next, cost);
      reached.push(next);
    }
  }

  const known = new Map<GuideNode, GuideNode[]>();
  /** The nodes from which a cheapest way enters this one. */
  function predecessors(node: GuideNode) {
    let before = known.get(node);
    if (!before) {
      const cost = costs.get(node)!;
      before = around(node).filter((other) => {
        const way = costs.get(other);
        if (way === undefined || way + node.cost !== cost) return false;
        // A step that costs nothing could lead back and forth for ever.
        return owned.has(other.id) || way < cost;
      });
      known.set(node, before);
    }
    return before;
  }

  return (destinationId: string): AcquisitionRoute | null => {
    const destination = byId.get(destinationId);
    if (!destination || owned.has(destinationId) || !costs.has(destination)) return null;

    const walk = [destination];
    for (;;) {
      const [previous] = predecessors(walk[0]!);
      if (!previous) return null;
      if (!owned.has(previous.id)) {
        walk.unshift(previous);
        continue;
      }
      const tied = new Set([destination]);
      for (const node of tied) {
        for (const other of predecessors(node)) if (!owned.has(other.id)) tied.add(other);
      }
      return {
        fromId: previous.id,
        nodeIds: walk.map(({ id }) => id),
        tiedNodeIds: new Set(Array.from(tied, ({ id }) => id)),
      };
    }
  };
}
