/**
 * Spreads a new order over fixed places. Those who had a place and stay take these places in the new order; a newcomer
 * goes in front of the next of them.
 * @param former Each stands for its place.
 * @returns What comes into each place that is still needed, and what follows them all.
 */
export default function fillPlaces<One>(former: One[], wanted: One[]): { places: Map<One, One[]>; rest: One[] } {
  const present = new Set(wanted);
  const kept = former.filter((entry) => present.has(entry));
  const hasPlace = new Set(kept);
  const places = new Map<One, One[]>();
  const rest: One[] = [];
  for (const entry of wanted) {
    rest.push(entry);
    if (hasPlace.has(entry)) places.set(kept[places.size], rest.splice(0));
  }
  return { places, rest };
}
