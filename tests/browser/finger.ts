import { vi } from "vitest";
import { cdp } from "vitest/browser";

type Way = [x: number, y: number];
type Check = () => boolean;

const until = (check?: Check) => check && vi.waitUntil(check, { timeout: 30_000 });

/**
 * Puts a finger on the node, as a screen reports it, so that the browser scrolls by it. The page learns how far only with a
 * later picture.
 * @param place As shares of the node's width and height.
 * @param ways Where it goes from there, in pixels, one after another.
 * @param rest What it waits for before it moves, and before it is lifted.
 */
export async function finger(
  node: Element,
  ways: Way[] = [],
  { rest, place = [0.5, 0.5] }: { rest?: [Check, Check]; place?: number[] } = {},
): Promise<void> {
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0, width: innerWidth };
  const scale = frame.width / innerWidth;
  const { left, top, width, height } = node.getBoundingClientRect();
  let [x, y] = [left + width * place[0], top + height * place[1]];
  const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<void> };
  const touch = (type: string) => {
    const touchPoints = type === "touchEnd" ? [] : [{ x: frame.left + x * scale, y: frame.top + y * scale }];
    return browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  };
  await touch("touchStart");
  await until(rest?.[0]);
  for (const [across, along] of ways) {
    const steps = Math.ceil(Math.max(Math.abs(across), Math.abs(along)) / 5);
    for (let step = 0; step < steps; step++) {
      [x, y] = [x + across / steps, y + along / steps];
      await touch("touchMove");
    }
  }
  await until(rest?.[1]);
  await touch("touchEnd");
}
