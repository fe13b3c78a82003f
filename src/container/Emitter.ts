/*
 * Sorts listeners by event type, with one channel for each type, made when that type is first
 * asked for.
 */
import { Channel } from "./Channel";

/** An object whose events each have a channel, named by their `type`. */
export class Emitter<Event extends { type: string }> {
  private readonly channels = new Map<string, Channel<[Event]>>();

  addEventListener(type: Event["type"], listener: (event: Event) => void): void {
    this.channelOf(type).subscribe(listener);
  }

  removeEventListener(type: Event["type"], listener: (event: Event) => void): void {
    this.channelOf(type).unsubscribe(listener);
  }

  /**
   * Gives a channel even before the first subscription, so a subclass can fire without a check.
   */
  protected channelOf(type: Event["type"]): Channel<[Event]> {
    const channel = this.channels.get(type) ?? new Channel();
    this.channels.set(type, channel);
    return channel;
  }
}
