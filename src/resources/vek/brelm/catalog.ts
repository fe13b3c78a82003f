export interface Application {
  title: string;
  /** The name of its component, and where that is found if the loader doesn't know. */
  component: string;
  url?: string;
  /** The user's default values, for parameters that the address doesn't give. */
  defaults?: Record<string, string | string[]>;
}

/** The apps that the user may open, by intent ("SalesOrder-manage"). */
export default new Map<string, Application>();
