import type Message from "vek/ui/core/message/Message";
import type ClientModel from "../ClientModel";
import type Context from "../Context";

interface Place {
  value: Context;
  /** The message's target. The application may give it another one. */
  path: string;
}

/** What a model's messages are about. Their targets are paths, but the records move, and others take their places. */
export default class MessagePlaces {
  private readonly places = new Map<Message, Place>();

  constructor(private readonly model: ClientModel) {}

  /** These are all messages of the model now. */
  take(messages: readonly Message[]): void {
    const present = new Set(messages);
    for (const message of this.places.keys()) if (!present.has(message)) this.places.delete(message);
    for (const message of messages) {
      const { target: path } = message;
      if (path?.[0] !== "/" || this.places.get(message)?.path === path) continue;
      this.places.set(message, { value: this.model.contextOf(path) as Context, path });
    }
  }

  /** @returns The messages that have got another target, since their record is elsewhere now. */
  follow(): Message[] {
    const moved = [...this.places].filter(([, { value, path }]) => value.getPath() !== path);
    for (const [message, place] of moved) {
      place.path = place.value.getPath();
      message.target = place.path;
    }
    return moved.map(([message]) => message);
  }
}
