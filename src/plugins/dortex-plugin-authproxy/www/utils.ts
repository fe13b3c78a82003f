import type { InAppBrowser } from "../../../container/browser/InAppBrowser";
import { isWindowsDevice } from "../../common/platform";
import FormCredentials from "./FormCredentials";
import log from "./log";
import type { AnyResponse, HeaderSet } from "./records";

type Headers = HeaderSet | null | undefined;

/** Helpers of the request clients and the challenge flows. Header names match in any letter case. */
const utils = {
  /** A copy with every name in lower case. */
  normalizeHeaders(headers?: Headers): HeaderSet {
    return Object.fromEntries(Object.entries(headers ?? {}).map(([name, value]) => [name.toLowerCase(), value]));
  },

  findHeader(name: string | null | undefined, headers?: Headers): string | null {
    const key = name && findKey(name, headers);
    return key && headers ? headers[key] : null;
  },

  /** Changes and returns the given set; a header that is there keeps the letter case of its name. */
  updateHeader(name: string, value: string, headers?: Headers): HeaderSet {
    return Object.assign(headers ?? {}, { [findKey(name, headers) ?? name]: value });
  },

  getMediaTypeFromResponse(response?: AnyResponse | null): string | null {
    return utils.findHeader("content-type", response?.headers)?.split(";")[0] ?? null;
  },

  log,

  /** Offers to keep what the user types into the login forms of this window, and fills it in again. */
  initializeSaveFormCredentials(browser: InAppBrowser): void {
    if (!isWindowsDevice() && vek.logon) new FormCredentials(browser).attach();
  },
};

function findKey(name: string, headers: Headers): string | undefined {
  const wanted = name.toLowerCase();
  return Object.keys(headers ?? {}).find((key) => key.toLowerCase() === wanted);
}

declare global {
  interface ContainerModules {
    "dortex-plugin-authproxy.utils": typeof utils;
  }
}

export default utils;
