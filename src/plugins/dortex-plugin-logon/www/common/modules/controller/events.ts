import { announce } from "../../../../../common/notices";

let hasAnnouncedLogon = false;

/** Tells the rest of the app, after the caller's current work. The event's detail is `{ id, args }`. */
export function fireEvent(eventId: string, args?: unknown): void {
  if (typeof eventId !== "string") throw new Error(`Invalid eventId: ${JSON.stringify(eventId)}`);
  announce(eventId, args);
}

/** Once for each registration and page, however many flows succeed. */
export function announceLogon(args: unknown): void {
  if (hasAnnouncedLogon) return;
  fireEvent("onVekLogonSuccess", args);
  hasAnnouncedLogon = true;
}

export function announceNextLogonToo(): void {
  hasAnnouncedLogon = false;
}
