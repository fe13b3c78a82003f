import clock from "./clock";
import { findUnrest } from "./Network";

/** Somebody who goes through the steps, and notes what happens. */
export interface Walker<Step> {
  readonly story: string[];
  /** @returns The fault at which the walk ends, if there is one. */
  run(steps: Step[]): Promise<string | undefined>;
  end(): unknown;
}

/** Takes a walk while the page's time stands still. @returns Its story, if it ends in a fault. */
export default async function tellStory<Step>(create: () => Walker<Step>, steps: Step[]): Promise<string | undefined> {
  // What is due to be drawn in real time would be waited for.
  vek.ui.getCore().applyChanges();
  clock.start();
  const walk = create();
  try {
    const fault = (await walk.run(steps)) ?? (await findUnrest());
    return fault && [...walk.story, `* ${fault}`].join("\n  ");
  } catch (error) {
    return [...walk.story, `* ${(error as Error).stack}`].join("\n  ");
  } finally {
    await walk.end();
    clock.stop();
  }
}
