import log from "vek.util.log";
import { expect, inject, onTestFinished, test } from "vitest";
import { type BackendName, backends } from "../backends";
import findFaults from "../findFaults";
import otherServices from "../otherServices";
import { drawSteps, type Step, tell } from "../steps";
import touchyParts from "../touchyParts";
import Walk, { type Scene } from "../Walk";

declare module "vitest" {
  interface ProvidedContext {
    /** What `npm run walk` asks for. */
    walk?: { from: number; seeds: number; model?: string };
  }
}

const asked = inject("walk");
const { from, seeds, model = "" } = asked ?? { from: 1, seeds: 20 };

function listScenes(backend: BackendName): Scene[] {
  if (backend.endsWith("tree")) return [{ backend, control: "tree" }];
  // What is special about these has little to do with the control.
  if ((backend in otherServices.v2 || backend in otherServices.v4) && !asked)
    return [{ backend, control: "growing table" }];
  return [
    { backend, control: "table" },
    { backend, control: "growing table" },
    { backend, control: "grid" },
  ];
}

/** @param kind Of the models: "json", "v2" or "v4". */
export default function walkOver(kind: string): void {
  const names = (Object.keys(backends) as BackendName[]).filter(
    (name) => name.startsWith(kind) && name.startsWith(model),
  );
  for (const scene of names.flatMap(listScenes)) {
    test(`what is typed, ticked and opened in a ${scene.control} over ${scene.backend} stays with its record`, async () => {
      // Refusals are part of a walk. A spy would keep them all.
      log.setLevel(log.Level.NONE);
      onTestFinished(() => log.setLevel(log.Level.ERROR));
      onTestFinished(touchyParts.ignoreFailures());
      const take = async (steps: Step[]) => {
        const fault = await Walk.take(scene, steps);
        return fault && [...steps.map(tell), fault].join("\n  ");
      };
      const draw = (seed: number) => ({ steps: drawSteps(seed, scene), take });
      const all = Array.from({ length: seeds }, (_, index) => from + index);
      expect((await findFaults(draw, all)).join("\n")).toBe("");
    }, 3_600_000);
  }
}
