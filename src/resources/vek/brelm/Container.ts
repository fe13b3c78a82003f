import CrossApplicationNavigation from "./services/CrossApplicationNavigation";
import URLParsing from "./services/URLParsing";

const services = { CrossApplicationNavigation, URLParsing };
let userId = "";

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

  /** The client puts its own logout in place of this one. */
  logout(): void {
    location.replace("/");
  },
};

export default Container;
