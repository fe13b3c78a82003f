/*
 * Supplies the sanitizer with a policy that marks links as disabled and pending and sends their
 * URLs to the app's handler. The answers are kept by link id, since the markup is still a string
 * when the question goes out. `showAnswers` carries them over to whatever links are in the DOM,
 * and `isBlocked` reads the result back from the classes there.
 */
import sanitizer, { type TagPolicy } from "vek/ui/core/sanitizer";
import dom from "vek.util.dom";
import log from "vek.util.log";
import type MessagePopover from "../MessagePopover";

const DISABLED = "vekMMsgPopoverItemDisabledLink";
const PENDING = "vekMMsgPopoverItemPendingLink";

/** Keeps the links of a formatted description inert until the app has allowed them. */
export default class LinkChecks {
  private readonly owner: MessagePopover;
  /**
   * Isn't reset with the answers, so that ids stay unique across descriptions.
   */
  private count = 0;
  /** By the id of the link. */
  private readonly answers = new Map<string, boolean>();

  constructor(owner: MessagePopover) {
    this.owner = owner;
  }

  /** For one description. */
  createPolicy(): TagPolicy {
    const usual = sanitizer.makeTagPolicy();
    // Answers to the former description's links are of no more use. One that still arrives is
    // stored, but finds no link with its id.
    this.answers.clear();
    return (tag, attributes) => {
      if (tag.toLowerCase() !== "a") return usual(tag, attributes);
      const given = toMap(attributes);
      const url = given.get("href");
      given.delete("href");
      const kept = usual(tag, [...given].flat());
      if (!url || typeof this.owner.getAsyncURLHandler() !== "function") return kept;
      const link = toMap(kept ?? []);
      // Both are set anew below and would otherwise occur twice.
      link.delete("id");
      link.delete("target");
      const own = link.get("class");
      if (own) link.set("class", `${own} ${DISABLED} ${PENDING}`);
      const first = own ? [] : ["class", `${DISABLED} ${PENDING}`];
      return [...first, ...[...link].flat(), "href", url, "target", "_blank", "id", this.queue(url)];
    };
  }

  /** @returns The id for the link. */
  private queue(url: string): string {
    const { owner } = this;
    const id = this.count++;
    const linkId = `vek-ui-${owner.getId()}-link-under-validation-${id}`;
    new Promise<{ allowed?: boolean } | undefined>((resolve, reject) => {
      // Until the app settles the promise, the link stays as the policy marked it; a rejection
      // leaves it so for good.
      owner.getAsyncURLHandler()?.({ url, id, promise: { resolve, reject } });
    }).then(
      (answer) => {
        if (owner.bIsDestroyed) return;
        this.answers.set(linkId, Boolean(answer?.allowed));
        this.showAnswers();
        log.info(`${answer?.allowed ? "Allow" : "Disallow"} link ${url}`);
        owner.fireUrlValidated();
      },
      () => log.warning("Async URL validation could not be performed."),
    );
    return linkId;
  }

  /** An answer may come before its link is drawn. */
  showAnswers(): void {
    for (const [id, isAllowed] of this.answers) {
      dom.domById(id)?.classList.remove(PENDING);
      // Removes the class if allowed and adds it if not, so repeated calls do no harm.
      dom.domById(id)?.classList.toggle(DISABLED, !isAllowed);
    }
  }

  /**
   * Looks upwards too, as a click may hit an element inside the link.
   */
  isBlocked(node: Element): boolean {
    return node.closest(`.${DISABLED}`) !== null;
  }
}

function toMap(attributes: string[]): Map<string, string> {
  // Lower case lets the policy find "HREF" as well as "href". Odd places hold values and yield no
  // entry of their own.
  return new Map(attributes.flatMap((name, index) => (index % 2 ? [] : [[name.toLowerCase(), attributes[index + 1]]])));
}
