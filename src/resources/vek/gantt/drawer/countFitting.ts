/**
 * How many leading characters of a text fit into a width. Where characters are about equally wide, two measurements do.
 * @param measure Gives the width of that many leading characters.
 */
export default function countFitting(
  length: number,
  fullWidth: number,
  room: number,
  measure: (count: number) => number,
): number {
  if (room <= 0 || length === 0) return 0;
  let [fitting, tooMany] = [0, length + 1];
  const probe = (count: number) => {
    if (count <= fitting || count >= tooMany) return;
    if (measure(count) <= room) fitting = count;
    else tooMany = count;
  };
  const estimate = Math.round(room / Math.ceil(fullWidth / length));
  for (const count of [estimate, estimate + 1, estimate - 1]) probe(count);
  while (tooMany - fitting > 1) probe((fitting + tooMany) >> 1);
  return fitting;
}
