import Queue from "vek/ui/generic/app/util/Queue";
import { expect, test } from "vitest";

function watched(maxLength?: number) {
  const queue = new Queue(maxLength);
  const log: string[] = [];
  queue._attachEvent("beforeQueueItemProcess", (name) => log.push(`start ${name}`));
  for (const name of ["onQueueCompleted", "onQueueFailed"]) queue._attachEvent(name, () => log.push(name));
  const put = (name: string, job: () => unknown = () => name) =>
    queue.enqueue(job, name).catch((error) => error.message);
  return { queue, log, put };
}

test("jobs run in order, and one too many is refused alone", async () => {
  const { log, put } = watched(2);
  const results = [put("a"), put("b"), put("c")];
  expect(log).toEqual(["start a"]);
  expect(await Promise.all(results)).toEqual(["a", "b", "Queue overflow: 2"]);
  await expect.poll(() => log).toEqual(["start a", "start b", "onQueueCompleted"]);
});

test("a failure cancels what waits, but not what its listeners put in", async () => {
  const { queue, log, put } = watched();
  let retry: unknown;
  queue._attachEvent("onQueueFailed", () => (retry = put("again")));
  const results = [put("a", () => Promise.reject(new Error("refused"))), put("b")];
  expect(await Promise.all(results)).toEqual(["refused", "Queue cancellation"]);
  expect(await retry).toBe("again");
  await expect.poll(() => log).toEqual(["start a", "onQueueFailed", "start again", "onQueueCompleted"]);
});

test("a job from before `destroy` leaves the later ones alone", async () => {
  const { queue, put } = watched();
  const old = put("old", () => Promise.reject(new Error("late")));
  queue.destroy();
  expect(await Promise.all([old, put("a"), put("b")])).toEqual(["late", "a", "b"]);
});
