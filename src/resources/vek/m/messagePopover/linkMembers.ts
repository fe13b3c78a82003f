/*
 * Rewrites the anchors of a formatted description and asks the app about their URLs. While the
 * sanitizer runs, the tag policy starts a check for an anchor and marks it as disabled and pending
 * under a generated id. Answers are kept by that id, so they can be applied both on arrival and
 * after a later rendering. Without an href or a URL handler, no check is started.
 */
import sanitizer, { type TagPolicy, type UrlChecker } from "vek/ui/core/sanitizer";
import dom from "vek.util.dom";
import encoder from "vek.util.encoder";
import log from "vek.util.log";
import type MessagePopover from "../MessagePopover";

const DISABLED = "vekMMsgPopoverItemDisabledLink";
const PENDING = "vekMMsgPopoverItemPendingLink";

/**
 * The number travels with the promise, so the link's id is known before the answer is.
 */
type Validation = Promise<{ id?: number; allowed?: boolean } | undefined> & { id: number };

export interface LinkState {
  /**
   * Counts up with each check, which keeps the link ids of one popover distinct.
   */
  _iValidationCount: number;
  /** Whether a link is allowed, by its id. */
  _oLinkAnswers: Map<string, boolean>;
}

/** The members of a message popover that keep the links of a formatted description inert until the app allows them. */
const linkMembers = {
  _validateURL: (): UrlChecker => (url) => (encoder.validateUrl(url) ? url : null),

  _getTagPolicy(this: MessagePopover): TagPolicy {
    const usual = sanitizer.makeTagPolicy(this._validateURL());
    return (tag, attributes) => {
      if (tag.toLowerCase() !== "a") return usual(tag, attributes);
      const given = toMap(attributes);
      const url = given.get("href");
      given.delete("href");
      const kept = usual(tag, [...given].flat());
      if (!url || typeof this.getAsyncURLHandler() !== "function") return kept;
      const link = toMap(kept ?? []);
      // The description's own id and target would clash with the ones appended below.
      link.delete("id");
      link.delete("target");
      const own = link.get("class");
      // A class "c" is kept and extended by the two markers; without one, a class pair is put in
      // front.
      if (own) link.set("class", `${own} ${DISABLED} ${PENDING}`);
      const first = own ? [] : ["class", `${DISABLED} ${PENDING}`];
      return [...first, ...[...link].flat(), "href", url, "target", "_blank", "id", this._checkLink(url)];
    };
  },

  /** @returns The id for the link. */
  _checkLink(this: MessagePopover, url: string): string {
    const validation = this._queueValidation(url);
    const linkId = `vek-ui-${this.getId()}-link-under-validation-${validation.id}`;
    // A rejected check stores no answer, so the link keeps both markers.
    validation.then(
      (answer) => {
        if (this.bIsDestroyed) return;
        // No answer, or one without "allowed", counts as a refusal.
        this._oLinkAnswers.set(linkId, Boolean(answer?.allowed));
        this._showLinkAnswers();
        log.info(`${answer?.allowed ? "Allow" : "Disallow"} link ${url}`);
        this.fireUrlValidated();
      },
      () => log.warning("Async URL validation could not be performed."),
    );
    return linkId;
  },

  _queueValidation(this: MessagePopover, url: string): Validation {
    const id = this._iValidationCount++;
    const answer = new Promise<Awaited<Validation>>((resolve, reject) => {
      this.getAsyncURLHandler()?.({ url, id, promise: { resolve, reject } });
    });
    return Object.assign(answer, { id });
  },

  /** An answer may come before its link is drawn. */
  _showLinkAnswers(this: MessagePopover): void {
    for (const [id, isAllowed] of this._oLinkAnswers) {
      dom.domById(id)?.classList.remove(PENDING);
      // The forced toggle makes repeated calls harmless: the same answer gives the same classes.
      dom.domById(id)?.classList.toggle(DISABLED, !isAllowed);
    }
  },

  // A click may hit an element inside the anchor, so the ancestors are searched too.
  _isInDisabledLink: (node: Element): boolean => node.closest(`.${DISABLED}`) !== null,
};

/**
 * Even positions are names, odd ones values: ["HREF", "u"] gives href → "u". Of a repeated name,
 * the last value stays.
 */
function toMap(attributes: string[]): Map<string, string> {
  return new Map(attributes.flatMap((name, index) => (index % 2 ? [] : [[name.toLowerCase(), attributes[index + 1]]])));
}

export default linkMembers;
