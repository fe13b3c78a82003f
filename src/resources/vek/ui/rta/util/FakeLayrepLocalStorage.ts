import LocalStore from "vek/ui/fl/local/LocalStore";

/** The store lies in the flexibility library, so that an app can start with its changes and without this one. */
export default LocalStore;
