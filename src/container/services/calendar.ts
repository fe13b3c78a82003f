import { Table } from "../database";
import type { Service } from "../Service";

/** A browser has no calendar, so the container keeps one. */
const events = new Table<Record<string, unknown>>("calendar");

export const calendar: Service<"Calendar"> = {
  actions: {
    createEventInDefaultCalendar: (event) => events.add({ ...event }),
    findEvent: async (pattern) => (await find(pattern)).map(([, event]) => event),
    async deleteEvent(pattern) {
      const found = await find(pattern);
      await events.delete(...found.map(([key]) => key));
      return found.length > 0;
    },
  },
};

/** The events that have every field that the pattern gives. */
async function find(pattern: object) {
  const wanted = Object.entries(pattern).filter(([, value]) => value !== null);
  return (await events.entries()).filter(([, event]) => wanted.every(([name, value]) => event[name] === value));
}
