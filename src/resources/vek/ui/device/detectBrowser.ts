const BROWSER = {
  INTERNET_EXPLORER: "ie",
  EDGE: "ed",
  FIREFOX: "ff",
  CHROME: "cr",
  SAFARI: "sf",
  ANDROID: "an",
} as const;

type Flag = Lowercase<keyof typeof BROWSER> | "mozilla" | "webkit" | "msie" | "fullscreen" | "webview" | "phantomJS";

export interface Browser extends Partial<Record<Flag, boolean>> {
  name?: string;
  /** Major and minor as a decimal number, -1 when unknown. */
  version: number;
  versionStr?: string;
  mobile: boolean;
  webkitVersion?: string;
  BROWSER: typeof BROWSER;
}

export interface BrowserHints {
  /** Only iOS has it: whether the page runs from the home screen. */
  standalone?: boolean;
  documentMode?: number;
}

type Found = Partial<Browser>;

function detectBrowser(userAgent: string, hints: BrowserHints = {}): Browser {
  const browser: Browser = { version: -1, mobile: userAgent.includes("Mobile"), ...find(userAgent, hints), BROWSER };
  for (const [key, name] of Object.entries(BROWSER)) {
    if (browser.name === name) browser[key.toLowerCase() as Flag] = true;
  }
  return browser;
}

const named = (name: string, text: string | number): Found => {
  const version = Number.parseFloat(String(text));
  return { name, version, versionStr: String(version) };
};

function find(userAgent: string, hints: BrowserHints): Found {
  const edge = /Edge\/([\d.]+)/.exec(userAgent);
  if (edge) return named(BROWSER.EDGE, edge[1]);

  const explorer = /Trident\/.*rv:([\d.]+)|MSIE ([\d.]+)/.exec(userAgent);
  if (explorer) {
    const version = hints.documentMode === 7 ? 8 : (hints.documentMode ?? explorer[1] ?? explorer[2]);
    return { ...named(BROWSER.INTERNET_EXPLORER, version), msie: true, mobile: false };
  }

  const webkit = /webkit[ /]([\w.]+)/i.exec(userAgent);
  if (webkit) return { ...findWebKit(userAgent, hints), webkit: true, webkitVersion: webkit[1] };

  if (/mozilla/i.test(userAgent) && !userAgent.includes("compatible")) {
    const firefox = /Firefox\/(\d+\.\d+)/.exec(userAgent);
    return { ...(firefox && named(BROWSER.FIREFOX, firefox[1])), mozilla: true };
  }
  return { name: "", versionStr: "", mobile: false };
}

function findWebKit(userAgent: string, { standalone }: BrowserHints): Found {
  const chrome = /(?:Chrome|CriOS)\/(\d+\.\d+)\.\d/.exec(userAgent);
  if (chrome) return named(BROWSER.CHROME, chrome[1]);

  const firefox = /FxiOS\/(\d+\.\d+)/.exec(userAgent);
  if (firefox) return { ...named(BROWSER.FIREFOX, firefox[1]), mobile: true };

  const android = /Android .+ Version\/(\d+\.\d+)/.exec(userAgent);
  if (android) return named(BROWSER.ANDROID, android[1]);

  const safari = /(Version|PhantomJS)\/(\d+\.\d+).*Safari/.exec(userAgent);
  if (safari) {
    const phantomJS = safari[1] === "PhantomJS";
    return { ...named(BROWSER.SAFARI, safari[2]), fullscreen: false, webview: false, phantomJS };
  }

  if (
    /iPhone|iPad|iPod|Macintosh/.test(userAgent) &&
    !/CriOS|FxiOS/.test(userAgent) &&
    typeof standalone === "boolean"
  ) {
    return { name: BROWSER.SAFARI, fullscreen: standalone, webview: !standalone };
  }
  return {};
}

export default detectBrowser;
