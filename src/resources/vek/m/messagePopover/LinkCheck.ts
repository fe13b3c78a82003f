/*
 * Rewrites links while markup is being sanitized and asks the app's handler about their URLs. A
 * rewritten link carries two classes, for disabled and pending, and an id under which its answer
 * is stored. Answers change the classes in the DOM as they come in, and again whenever
 * `showAnswers` is called after rendering. Nothing here stops a click: the caller has to ask
 * `isInDisabledLink` and cancel it.
 */
import sanitizer, { type TagPolicy, type UrlChecker } from "vek/ui/core/sanitizer";
import dom from "vek.util.dom";
import encoder from "vek.util.encoder";
import log from "vek.util.log";
import type MessagePopover from "../MessagePopover";

const DISABLED = "vekMMsgPopoverItemDisabledLink";
const PENDING = "vekMMsgPopoverItemPendingLink";

type Validation = Promise<{ id?: number; allowed?: boolean } | undefined> & { id: number };

/** Keeps the links of a message's formatted description inert until the app allows them. */
export default class LinkCheck {
  /**
   * Goes on counting after `clear`, so a late answer to an old link can't meet the id of a new
   * one.
   */
  private count = 0;
  /** Whether a link is allowed, by its id. */
  private readonly answers = new Map<string, boolean>();

  constructor(private readonly popover: MessagePopover) {}

  getUrlChecker(): UrlChecker {
    return (url) => (encoder.validateUrl(url) ? url : null);
  }

  getTagPolicy(): TagPolicy {
    const usual = sanitizer.makeTagPolicy(this.getUrlChecker());
    return (tag, attributes) => {
      if (tag.toLowerCase() !== "a") return usual(tag, attributes);
      const given = toMap(attributes);
      const url = given.get("href");
      given.delete("href");
      const kept = usual(tag, [...given].flat());
      if (!url || typeof this.popover.getAsyncURLHandler() !== "function") return kept;
      const link = toMap(kept ?? []);
      link.delete("id");
      link.delete("target");
      // A link with the class "big" keeps it in front of the two marks. One without a class gets
      // the marks alone.
      const own = link.get("class");
      if (own) link.set("class", `${own} ${DISABLED} ${PENDING}`);
      const first = own ? [] : ["class", `${DISABLED} ${PENDING}`];
      return [...first, ...[...link].flat(), "href", url, "target", "_blank", "id", this.start(url)];
    };
  }

  /** @returns The id for the link. */
  private start(url: string): string {
    const validation = this.ask(url);
    const linkId = `vek-ui-${this.popover.getId()}-link-under-validation-${validation.id}`;
    validation.then(
      (answer) => {
        if (this.popover.bIsDestroyed) return;
        // No answer object, or one without `allowed`, counts as a refusal. A rejected promise
        // stores nothing, so its link stays disabled and pending.
        this.answers.set(linkId, Boolean(answer?.allowed));
        this.showAnswers();
        log.info(`${answer?.allowed ? "Allow" : "Disallow"} link ${url}`);
        this.popover.fireUrlValidated();
      },
      () => log.warning("Async URL validation could not be performed."),
    );
    return linkId;
  }

  ask(url: string): Validation {
    const id = this.count++;
    const answer = new Promise<Awaited<Validation>>((resolve, reject) => {
      this.popover.getAsyncURLHandler()?.({ url, id, promise: { resolve, reject } });
    });
    // The id travels on the promise because `start` needs it at once for the markup, before there
    // is an answer.
    return Object.assign(answer, { id });
  }

  /** An answer may come before its link is drawn. */
  showAnswers(): void {
    for (const [id, isAllowed] of this.answers) {
      dom.domById(id)?.classList.remove(PENDING);
      dom.domById(id)?.classList.toggle(DISABLED, !isAllowed);
    }
  }

  isInDisabledLink(node: Element): boolean {
    return node.closest(`.${DISABLED}`) !== null;
  }

  /** The links have gone. */
  clear(): void {
    this.answers.clear();
  }
}

function toMap(attributes: string[]): Map<string, string> {
  // Names stand at even places, their values behind them: "HREF", "x", "class", "b" gives href
  // with x and class with b. Of a repeated name the last value stays.
  return new Map(attributes.flatMap((name, index) => (index % 2 ? [] : [[name.toLowerCase(), attributes[index + 1]]])));
}
