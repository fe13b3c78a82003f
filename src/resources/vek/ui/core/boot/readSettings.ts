import log from "vek.util.log";

type Roots = Record<string, string>;

/** Every setting with its default, whose kind decides how a text is read. */
const DEFAULTS = {
  theme: "vek_solvene",
  language: "",
  formatLocale: "",
  calendarType: "",
  /** Null: as the language is written. */
  rtl: null as boolean | null,
  accessibility: true,
  /** Gives the body the role "application", which takes the reading keys away from screen readers. */
  autoAriaBodyRole: false,
  animation: true,
  debug: false,
  logLevel: "",
  originInfo: false,
  statistics: false,
  manifestFirst: false,
  compatVersion: "edge",
  preload: "sync",
  preloadLibCss: [] as string[],
  libs: [] as string[],
  modules: [] as string[],
  areas: [] as string[],
  onInit: "" as string | (() => void),
  rootComponent: "",
  application: "",
  resourceroots: {} as Roots,
  themeroots: {} as Record<string, string | Roots>,
  "xx-rootComponentNode": "",
  "xx-componentPreload": "",
  "xx-debugRendering": false,
  "xx-designMode": false,
  "xx-domPatching": false,
  "xx-disableCustomizing": false,
  "xx-loadAllMode": false,
  "xx-waitForTheme": false,
  "xx-cache-use": true,
  "xx-test-mobile": false,
  "xx-supportedLanguages": [] as string[],
};

export type Settings = typeof DEFAULTS;
type Name = keyof Settings;

/** These say what code runs and where it comes from, which a link must not decide. */
const NOT_FROM_URL: Name[] = [
  ...(["libs", "modules", "areas", "onInit", "rootComponent", "application", "resourceroots", "themeroots"] as const),
  ...(["preloadLibCss", "xx-rootComponentNode"] as const),
];

/** Also read without "ui-", as the back end's own pages spell them. */
const SHORT_IN_URL: Name[] = ["theme", "language", "rtl", "accessibility", "statistics"];

/** The framework's settings. The URL's query wins over the page's record, whose keys may be in any letter case. */
function readSettings(record: Record<string, unknown>, query: string): Settings {
  const given = new Map(Object.entries(record).map(([key, value]) => [key.toLowerCase(), value]));
  if (!given.has("rootcomponent")) given.set("rootcomponent", given.get("component"));
  const parameters = new URLSearchParams(given.get("ignoreurlparams") ? "" : query);

  const settings: Record<string, unknown> = structuredClone(DEFAULTS);
  for (const name of Object.keys(DEFAULTS) as Name[]) {
    const short = SHORT_IN_URL.includes(name) ? parameters.get(`vek-${name}`) : null;
    const inUrl = NOT_FROM_URL.includes(name) ? null : parameters.get(`vek-ui-${name}`) || short;
    const value = inUrl || given.get(name.toLowerCase());
    if (value !== undefined && value !== null) settings[name] = convert(name, value) ?? settings[name];
  }
  return settings as Settings;
}

function convert(name: Name, value: unknown): unknown {
  const model = DEFAULTS[name];
  if (typeof value !== "string" || typeof model === "string") return value;
  if (model === null || typeof model === "boolean") return /^(true|x)$/i.test(value);
  if (Array.isArray(model)) return value.trim() ? value.split(/[,;]/).map((entry) => entry.trim()) : [];
  try {
    return JSON.parse(value);
  } catch (error) {
    log.error(`The setting '${name}' is no valid JSON: ${value}`, error, "vek.ui.core.Configuration");
    return undefined;
  }
}

export default readSettings;
