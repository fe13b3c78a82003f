import Configuration from "vek/ui/core/Configuration";
import Device from "vek/ui/Device";

/** A URL, or URLs by use: phone, "phone@2", tablet, "tablet@2", favicon, and whether they are `precomposed`. */
export type HomeIcon = string | Record<string, string | boolean | undefined>;

export interface MobileSettings {
  viewport?: boolean;
  /** The style of the iOS status bar. */
  statusBar?: string;
  /** Lets a page that was put on the home screen run without the browser's bars. */
  hideBrowser?: boolean;
  /** Keeps the page as a whole from bouncing when a finger drags it. */
  preventScroll?: boolean;
  /** The control that fills the page. */
  rootId?: string;
  homeIcon?: HomeIcon | null;
}

const ICON_SIZES = { phone: "60x60", "phone@2": "120x120", tablet: "76x76", "tablet@2": "152x152" };

const simulateMobileOnDesktop = Configuration.current["xx-test-mobile"];
if (simulateMobileOnDesktop) Device._update(true);

const mobile = {
  simulateMobileOnDesktop,

  device: {
    is: {
      ipad: Boolean(Device.os.ios) && Device.system.tablet,
      iphone: Boolean(Device.os.ios) && Device.system.phone,
    },
  },

  /** Prepares the page for mobile devices, as far as the settings ask for it and the page has not done so itself. */
  initMobile({ viewport, statusBar, hideBrowser, preventScroll, homeIcon }: MobileSettings = {}): void {
    if (viewport) addMeta("viewport", "width=device-width, initial-scale=1");
    if (statusBar && Device.os.ios) addMeta("apple-mobile-web-app-status-bar-style", statusBar);
    if (hideBrowser) addMeta(`${Device.os.ios ? "apple-" : ""}mobile-web-app-capable`, "yes");
    if (preventScroll) document.documentElement.style.overscrollBehavior = "none";
    if (homeIcon) setIcons(typeof homeIcon === "string" ? { phone: homeIcon, favicon: homeIcon } : homeIcon);
  },
};

function addMeta(name: string, content: string): void {
  if (document.querySelector(`meta[name="${name}"]`)) return;
  document.head.append(Object.assign(document.createElement("meta"), { name, content }));
}

function setIcons(icons: Exclude<HomeIcon, string>): void {
  const setLink = (rel: string, href: unknown, sizes?: string) => {
    if (typeof href !== "string") return;
    const link = document.querySelector(`link[rel~="${rel}"]${sizes ? `[sizes="${sizes}"]` : ""}`);
    if (link?.getAttribute("href") === href) return;
    link?.remove();
    document.head.append(Object.assign(document.createElement("link"), { rel, href }, sizes && { sizes }));
  };
  setLink("icon", icons.favicon);
  for (const [use, sizes] of Object.entries(ICON_SIZES)) {
    setLink(`apple-touch-icon${icons.precomposed ? "-precomposed" : ""}`, icons[use], sizes);
  }
}

type Mobile = typeof mobile;

declare global {
  interface VekUtil extends Mobile {}
}

Object.assign(vek.util, mobile);

export default mobile;
