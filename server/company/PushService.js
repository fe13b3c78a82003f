import { randomUUID } from "node:crypto";

const TOKEN_PROPERTIES = ["AndroidGcmRegistrationId", "ApnsDeviceToken", "WnsChannelURI"];

/** Holds notifications until their devices ask for them. */
export class PushService {
  #waiting = new Map();
  /** What devices last said of each notification: "sent", "received" or "consumed". */
  statuses = new Map();

  /** Gives the ids of the notifications, one for each connection that has a device token. */
  send(connections, payload) {
    const tokens = connections
      .flatMap((connection) => TOKEN_PROPERTIES.map((name) => connection[name]))
      .filter(Boolean);
    return [...new Set(tokens)].map((token) => {
      const notificationId = randomUUID();
      const notification = { ...payload, additionalData: { ...payload.additionalData, notificationId } };
      this.#waiting.set(token, [...(this.#waiting.get(token) ?? []), notification]);
      this.statuses.set(notificationId, "sent");
      return notificationId;
    });
  }

  take(token) {
    return this.#waiting.get(token)?.shift();
  }
}
