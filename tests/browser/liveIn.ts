import { onTestFinished } from "vitest";
import { cdp } from "vitest/browser";

/** Puts the page into a time zone until the test ends. */
export async function liveIn(zone: string): Promise<void> {
  const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<void> };
  const setZone = (timezoneId: string) => browser.send("Emulation.setTimezoneOverride", { timezoneId });
  onTestFinished(() => setZone(""));
  await setZone(zone);
}
