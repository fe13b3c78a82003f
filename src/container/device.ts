export type PlatformId = "android" | "ios" | "windows";

const SYSTEMS = {
  android: { platform: "Android", version: "14" },
  ios: { platform: "iOS", version: "17.0" },
  windows: { platform: "windows", version: "10.0" },
};

const wanted = globalThis.containerConfig?.platform ?? "";
export const platformId = (Object.hasOwn(SYSTEMS, wanted) ? wanted : "android") as PlatformId;

export const device = {
  ...SYSTEMS[platformId],
  model: "Browser",
  manufacturer: navigator.vendor,
  /** Lasts as long as the app's data; known from "deviceready" on. It stays empty where the app can keep no data. */
  uuid: "",
};

export const connection = {
  /** "none" while offline; a browser does not tell what kind of network it has. */
  get type(): "none" | "unknown" | "ethernet" | "wifi" | "cellular" {
    return navigator.onLine ? "unknown" : "none";
  },
};
