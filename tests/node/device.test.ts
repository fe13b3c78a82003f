/*
 * Runs user agents through the three detectors in their order: browser and system software first,
 * since the device kind is derived from both. Each case is compared as one line of text.
 */
import detectBrowser from "vek/ui/device/detectBrowser";
import detectOs from "vek/ui/device/detectOs";
import detectSystem from "vek/ui/device/detectSystem";
import { expect, test } from "vitest";

const WEBKIT = "AppleWebKit/537.36 (KHTML, like Gecko)";

// A version of -1 means that none was found. The same Macintosh text appears with and without
// touch: with it, the device counts as an iPad running iOS, without it as a desktop Mac.
test.each([
  ["(X11; Linux x86_64; rv:45.0) Gecko/20100101 Firefox/45.0", false, "ff 45, linux -1, desktop"],
  [`(iPhone; CPU iPhone OS 10_1 like Mac OS X) ${WEBKIT} Mobile/14B72`, true, "sf -1, iOS 10.1, phone"],
  [
    `(iPad; CPU OS 17_4 like Mac OS X) ${WEBKIT} Version/17.4 Mobile/15E Safari/604.1`,
    true,
    "sf 17.4, iOS 17.4, tablet",
  ],
  [`(Macintosh; Intel Mac OS X 10_15_7) ${WEBKIT}`, true, "sf -1, iOS -1, tablet"],
  [`(Macintosh; Intel Mac OS X 10_15_7) ${WEBKIT} Version/18.2 Safari/605.1.15`, true, "sf 18.2, iOS 18.2, tablet"],
  [`(Macintosh; Intel Mac OS X 10_15_7) ${WEBKIT} Version/18.2 Safari/605.1.15`, false, "sf 18.2, mac -1, desktop"],
  [`(Linux; Android 14; K) ${WEBKIT} Chrome/120.0.0.0 Mobile Safari/537.36`, true, "cr 120, Android 14, phone"],
  [`(Linux; Android 14; K) ${WEBKIT} Chrome/120.0.0.0 Safari/537.36`, true, "cr 120, Android 14, tablet"],
  ["(Linux; U; Android 4.1; de) AppleWebKit/534.30 Version/4.0 Safari/534.30", true, "an 4, Android 4.1, phone"],
  [
    `(Windows NT 10.0) ${WEBKIT} Chrome/51.0.2704 Safari/537.36 Edge/14.1`,
    true,
    "ed 14.1, win 10, tablet desktop combi",
  ],
  ["(Windows NT 6.1; Trident/7.0; rv:11.0) like Gecko", true, "ie 11, win 7, desktop"],
])("%s", (details, touch, expected) => {
  const userAgent = `Mozilla/5.0 ${details}`;
  const browser = detectBrowser(userAgent, { standalone: true });
  // The number of touch points is what tells an iPad from a Mac here.
  const os = detectOs(userAgent, touch ? 5 : 0);
  // The screen is the same in every case, so only user agent and touch make the difference.
  const system = detectSystem({ userAgent, browser, os, touch, screen: { width: 720, height: 1280, pixelRatio: 2 } });
  // Several kinds can hold at once, as for Windows 10 with touch.
  const kinds = Object.values(system.SYSTEMTYPE).filter((kind) => system[kind]);
  expect(`${browser.name} ${browser.version}, ${os.name} ${os.version}, ${kinds.join(" ")}`).toBe(expected);
});
