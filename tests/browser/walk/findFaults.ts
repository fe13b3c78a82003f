import shrink from "./shrink";
import { drawSteps, tell } from "./steps";
import Walk, { type Scene } from "./Walk";

/** More would only tell the same again. */
const MOST_STORIES = 12;

/** Takes a walk for each seed. @returns The shortest story of each kind of fault, with the seeds that led to it. */
export default async function findFaults(scene: Scene, seeds: Iterable<number>): Promise<string[]> {
  const found = new Map<string, { story: string; seeds: number[] }>();
  for (const seed of seeds) {
    const steps = drawSteps(seed, scene);
    if (!(await Walk.take(scene, steps))) continue;
    const shortest = await shrink(steps, async (fewer) => Boolean(await Walk.take(scene, fewer)));
    const story = [...shortest.map(tell), await Walk.take(scene, shortest)].join("\n  ");
    const kind = story.replace(/"\w+"|\d+/g, "");
    const known = found.get(kind);
    if (known) known.seeds.push(seed);
    else found.set(kind, { story, seeds: [seed] });
    if (found.size === MOST_STORIES) break;
  }
  return [...found.values()]
    .sort((one, other) => other.seeds.length - one.seeds.length)
    .map(({ story, seeds }) => `Seed ${seeds.join(", ")}:\n  ${story}`);
}
