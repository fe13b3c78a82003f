import shrink from "./shrink";

/** More would only tell the same again. */
const MOST_STORIES = 12;

/** What happens on a walk. */
export interface Course<Step> {
  steps: Step[];
  /** Takes these of the steps. @returns The story, if it ends in a fault. */
  take(steps: Step[]): Promise<string | undefined>;
}

/** Takes a walk for each seed. @returns The shortest story of each kind of fault, with the seeds that led to it. */
export default async function findFaults<Step>(
  draw: (seed: number) => Course<Step>,
  seeds: Iterable<number>,
): Promise<string[]> {
  const found = new Map<string, { story: string; seeds: number[] }>();
  for (const seed of seeds) {
    const { steps, take } = draw(seed);
    const first = await take(steps);
    if (!first) continue;
    const shortest = await shrink(steps, async (fewer) => Boolean(await take(fewer)));
    const story = (await take(shortest)) ?? `${first}\n  It does not always happen.`;
    const kind = story.replace(/"[^"]*"|\d+|null/g, "");
    const known = found.get(kind);
    if (known) known.seeds.push(seed);
    else found.set(kind, { story, seeds: [seed] });
    if (found.size === MOST_STORIES) break;
  }
  return [...found.values()]
    .sort((one, other) => other.seeds.length - one.seeds.length)
    .map(({ story, seeds }) => `Seed ${seeds.join(", ")}:\n  ${story}`);
}
