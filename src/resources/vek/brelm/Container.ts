import offerReload from "./offerReload";
import CrossApplicationNavigation from "./services/CrossApplicationNavigation";
import URLParsing from "./services/URLParsing";

const services = { CrossApplicationNavigation, URLParsing };
let userId = "";
let askToLeave: (() => Promise<boolean>) | undefined;

/** What apps know of the shell. */
const Container = {
  getService<Name extends keyof typeof services>(name: Name): (typeof services)[Name] {
    if (!Object.hasOwn(services, name)) throw new Error(`The shell has no service "${name}"`);
    return services[name];
  },

  /** What a user stores on the device, such as variants, is kept apart by this id. */
  getUser: () => ({ getId: () => userId }),

  setUserId(id: string): void {
    userId = id;
  },

  /**
   * For what ends the page, such as a sign-out: asks the user if the open app has unsaved work. After a yes, the browser
   * doesn't ask again.
   */
  mayLeave: async (): Promise<boolean> => askToLeave?.() ?? true,

  /** The shell says how. */
  _setLeaving(ask: typeof askToLeave): void {
    askToLeave = ask;
  },

  /** Answers true once the user has signed on again within the page. Only the client can do that. */
  async signOnAgain(): Promise<boolean> {
    offerReload("SIGNED_OUT");
    return false;
  },

  /** The client puts its own logout in place of this one. */
  logout(): void {
    location.replace("/");
  },
};

export default Container;
