import { holdClock } from "../../../../quickly";

/** When a colleague changes what the user is about to save. */
export const TIMES = ["before the save", "while it is on its way", "after the user's own save of another one"];

interface Page {
  service: { call(name: "edit", key: string): Promise<{ Name: string }> };
  enter(keys: string[], text: string): void;
  isSaved(): Promise<boolean>;
}

/** For tests of services that give an order and its items new ETags together. */
export function createSaver({ service, enter, isSaved }: Page) {
  // Who has had time to read what a field is marked with replaces that by his next save.
  holdClock();
  return {
    /** As the service has them. */
    namesOf: (keys: string[]) => Promise.all(keys.map(async (key) => (await service.call("edit", key)).Name)),
    /** The first save tells how the service works. @returns How many it took. */
    learn: async (keys: string[]) => {
      enter(keys, "First");
      for (let saves = 1; saves < 6; saves++) if (await isSaved()) return saves;
      return Number.POSITIVE_INFINITY;
    },
  };
}
