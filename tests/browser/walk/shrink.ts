/** Leaves out all that it can, as long as the rest still fails. */
export default async function shrink<Step>(steps: Step[], fails: (steps: Step[]) => Promise<boolean>): Promise<Step[]> {
  let rest = steps;
  for (let size = Math.ceil(rest.length / 2); size > 0; size = size > 1 ? Math.ceil(size / 2) : 0) {
    for (let end = rest.length; end > 0; end -= size) {
      const shorter = rest.toSpliced(Math.max(end - size, 0), Math.min(size, end));
      if (await fails(shorter)) rest = shorter;
    }
  }
  return rest;
}
