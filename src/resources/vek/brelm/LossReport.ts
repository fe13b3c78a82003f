import MessageBox from "vek/m/MessageBox";
import type { VekEvent } from "vek/ui/base/Event";
import type Component from "vek/ui/core/Component";
import contents from "vek/ui/core/components/contents";
import type Model from "vek/ui/model/Model";
import sentChanges, { type LostChange } from "vek/ui/model/sentChanges";
import Lifetime from "vek/ui/util/Lifetime";
import getText from "./getText";

/** Tells the user of what an app had sent before it was left, and what was refused since. */
export default class LossReport {
  private readonly lifetime = new Lifetime();
  private readonly titles = new WeakMap<Model, string>();
  private lines = new Set<string>();

  constructor() {
    sentChanges.losses.attachEvent("loss", this.note, this);
    this.lifetime.own(() => sentChanges.losses.detachEvent("loss", this.note, this));
  }

  /** Before the app ends. */
  follow(app: Component, title: string): void {
    for (const model of contents.components(app).flatMap(contents.models)) this.titles.set(model, title);
  }

  destroy(): void {
    this.lifetime.end();
  }

  private note(event: VekEvent<LostChange>): void {
    const { model, entries, reason } = event.getParameters();
    this.lines.add([model && this.titles.get(model), entries].filter(Boolean).join(": "));
    if (reason) this.lines.add(reason);
    // What a service has refused together is told together.
    this.lifetime.start("tell", 0, () => this.tell());
  }

  private tell(): void {
    MessageBox.error([...this.lines].join("\n"), { title: getText("NOT_SAVED") });
    this.lines = new Set();
  }
}
