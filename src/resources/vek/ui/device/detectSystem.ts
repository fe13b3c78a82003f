import type { Browser } from "./detectBrowser";
import type { Os } from "./detectOs";

const SYSTEMTYPE = { TABLET: "tablet", PHONE: "phone", DESKTOP: "desktop", COMBI: "combi" } as const;
const SMALLEST_TABLET = 600;

export interface System extends Record<(typeof SYSTEMTYPE)[keyof typeof SYSTEMTYPE], boolean> {
  SYSTEMTYPE: typeof SYSTEMTYPE;
}

export interface Hardware {
  userAgent: string;
  os: Os;
  browser: Browser;
  touch: boolean;
  /** A desktop browser plays a mobile device. */
  simulated?: boolean;
  screen: { width: number; height: number; pixelRatio?: number };
}

function detectSystem(hardware: Hardware): System {
  const { os, touch, simulated = false } = hardware;
  const isWindows8 = Boolean(os.windows) && os.version >= 8;
  const isWindows7 = Boolean(os.windows) && os.version === 7;
  const isHandheld = (touch && !isWindows7) || simulated;
  const isLarge = hasTabletSize(hardware);

  const tablet = (isHandheld || isWindows8) && isLarge;
  const phone = Boolean(os.windows_phone) || (isHandheld && !isLarge);
  const desktop = (!tablet && !phone) || isWindows8 || isWindows7;
  return { tablet, phone, desktop, combi: desktop && tablet, SYSTEMTYPE };
}

function hasTabletSize({ userAgent, os, browser, touch, screen }: Hardware): boolean {
  if (os.ios) return !/iPhone|iPod/i.test(userAgent);
  if (!touch) {
    if (browser.msie && userAgent.includes("Touch")) return true;
    return Boolean(os.android) && !/android.*mobile/i.test(userAgent);
  }
  if (os.windows && os.version >= 8) return true;
  if (browser.chrome && os.android && os.version >= 4.4) return !/Mobile Safari\/[\d.]+/.test(userAgent);

  // Newer Android engines report the screen in CSS pixels already.
  const isScaled = os.android && Number.parseFloat(browser.webkitVersion ?? "") > 537.1;
  const ratio = (!isScaled && screen.pixelRatio) || 1;
  // This one leaves its system bar out of the height in landscape.
  if (/Nexus 7/i.test(userAgent) && [552, 553].includes(screen.height)) return true;
  return Math.min(screen.width, screen.height) / ratio >= SMALLEST_TABLET;
}

export default detectSystem;
