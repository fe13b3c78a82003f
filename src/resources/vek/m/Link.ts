/*
 * Provides a hyperlink control that is drawn as an anchor and asks its "press" listeners before
 * the browser may follow the address. Several setters store a value and then patch the drawn
 * anchor themselves, so they have to produce the same classes and attributes as LinkRenderer. The
 * address that is drawn or followed comes from `_getAddress`, which swaps an unusable one for an
 * inert one. Clicks and the space key meet in `_handlePress`, while `_follow` takes the same
 * decision without an event.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import setAttribute from "vek/ui/core/util/setAttribute";
import encoder from "vek.util.encoder";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import sharedText from "./helpers/sharedText";

interface Link extends Declared<typeof linkClass> {}

/**
 * The spelling matters, since class names, text keys and static names are built from it: "Subtle"
 * leads to `vekMLnkSubtle`, `LINK_SUBTLE` and `_sAriaLinkSubtleId`.
 */
type Stress = "Subtle" | "Emphasized";

/** Keeps the element a link that leads nowhere. */
const INERT_ADDRESS = "javascript:void(0);";

const linkClass = defineClass("vek.m.Link").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.IShrinkable"],
    properties: {
      text: { type: "string", defaultValue: "" },
      enabled: { type: "boolean", defaultValue: true },
      target: { type: "string" },
      width: { type: "vek.ui.core.CSSSize" },
      /** An address that would run a script counts as none. */
      href: { type: "vek.ui.core.URI" },
      wrapping: { type: "boolean", defaultValue: false },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Initial" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      subtle: { type: "boolean", defaultValue: false },
      emphasized: { type: "boolean", defaultValue: false },
    },
    associations: {
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { press: { allowPreventDefault: true } },
  },
  {
    setText<This>(this: This, text?: string | null): This {
      (this as Link).setTextProperty("text", text);
      return this;
    },

    setHref<This>(this: This, href?: string | null): This {
      const link = (this as Link).setProperty("href", href, true);
      // Writes the checked address and not the raw value, so a disabled link stays inert when it
      // gets a new href.
      link.getDomRef()?.setAttribute("href", link._getAddress());
      return this;
    },

    setTarget<This>(this: This, target?: string | null): This {
      setAttribute((this as Link).setProperty("target", target, true).getDomRef(), "target", target);
      return this;
    },

    setEnabled<This>(this: This, enabled?: boolean | null): This {
      const link = (this as Link).setProperty("enabled", enabled, true);
      const node = link.getDomRef();
      if (!node) return this;
      const isDisabled = node.classList.toggle("vekMLnkDsbl", !link.getEnabled());
      setAttribute(node, "disabled", isDisabled && "true");
      setAttribute(node, "aria-disabled", isDisabled && "true");
      node.tabIndex = isDisabled ? -1 : 0;
      // The address depends on `enabled` too: disabling puts the inert address here, and enabling
      // brings the href back if it passes the check.
      node.setAttribute("href", link._getAddress());
      return this;
    },

    setWidth<This>(this: This, width?: string | null): This {
      const link = (this as Link).setProperty("width", width, true);
      link.$().toggleClass("vekMLnkMaxWidth", !link.getWidth()).css("width", link.getWidth());
      return this;
    },

    setWrapping<This>(this: This, wrapping?: boolean | null): This {
      const link = (this as Link).setProperty("wrapping", wrapping, true);
      link.getDomRef()?.classList.toggle("vekMLnkWrapping", link.getWrapping());
      return this;
    },

    setSubtle<This>(this: This, subtle?: boolean | null): This {
      showStress((this as Link).setProperty("subtle", subtle, true), "Subtle", Boolean(subtle));
      return this;
    },

    setEmphasized<This>(this: This, emphasized?: boolean | null): This {
      showStress((this as Link).setProperty("emphasized", emphasized, true), "Emphasized", Boolean(emphasized));
      return this;
    },

    /** A labelled link is read as its labels and then its own text. */
    onBeforeRendering() {
      // The own id goes first, or a second rendering would take the one added last time for a
      // label. With one label "l1" the result is "l1" and then the own id; without labels nothing
      // is added.
      this.removeAssociation("ariaLabelledBy", this.getId(), true);
      const labels = [...this.getAriaLabelledBy(), ...LabelEnablement.getReferencingLabels(this)];
      if (labels.length > 0) this.addAssociation("ariaLabelledBy", this.getId(), true);
    },

    ontouchstart: claim,
    ontap: claim,
    onvekenter: claim,

    /** Finger, mouse and Enter all end in a click, the one event that can keep the browser from following the link. */
    onclick(event: ControlEvent) {
      this._handlePress(event);
    },

    onvekspace(event: ControlEvent) {
      this._handlePress(event);
      if (event.isDefaultPrevented()) return;
      event.preventDefault();
      // The browser follows an anchor on a click but not on the space key, so a click is made
      // here. It does not bubble, so listeners on ancestors get no second event for one key press.
      this.getDomRef()?.dispatchEvent(new MouseEvent("click", { bubbles: false, cancelable: true }));
    },

    _handlePress(event: ControlEvent): void {
      claim.call(this, event);
      // The order counts: a disabled link fires nothing, and the address is read after the
      // listeners have run, so an href that one of them sets still takes effect.
      if (!this.getEnabled() || !this.firePress() || this._getAddress() === INERT_ADDRESS) event.preventDefault();
    },

    /** Does what a click would, for a link that is offered in a menu instead of being shown. */
    _follow(): void {
      if (!this.getEnabled() || !this.firePress() || this._getAddress() === INERT_ADDRESS) return;
      Object.assign(document.createElement("a"), { href: this._getAddress(), target: this.getTarget() }).click();
    },

    // Callers compare the result with INERT_ADDRESS, so it has to be that constant, and not an
    // empty string, when there is no href, the link is disabled or the check refuses the address.
    _getAddress(): string {
      const href = this.getHref();
      return href && this.getEnabled() && encoder.validateUrl(href) ? href : INERT_ADDRESS;
    },

    _getStressIds(): string[] {
      const stresses = [this.getSubtle() && "Subtle", this.getEmphasized() && "Emphasized"] as const;
      return stresses.filter((stress) => stress !== false).map(stressId);
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const enabled = this.getEnabled();
      const description = this.getText() || this.getHref();
      return { role: "link", type: getText("ACC_CTR_TYPE_LINK"), description, focusable: enabled, enabled };
    },
  },
);

/** A hyperlink. It fires "press", and follows its address unless a listener prevents that. */
const Link = Object.assign(linkClass, {
  _getResourceBundle: () => vek.ui.getCore().getLibraryResourceBundle("vek.m"),

  _getARIAInvisibleTextId: (key: string): string => sharedText(key).getId(),

  // Drops the id before appending it, so adding it twice leaves one: "a b" with "a" added becomes
  // "b a".
  _addToDescribedBy(node: Element, id: string): void {
    node.setAttribute("aria-describedby", [...otherDescriptions(node, id), id].join(" "));
  },

  _removeFromDescribedBy(node: Element, id: string): void {
    setAttribute(node, "aria-describedby", otherDescriptions(node, id).join(" "));
  },
});

EnabledPropagator.call(Link.prototype);

/** Keeps a row around the link from taking the event for its own. */
function claim(this: Control, event: ControlEvent): void {
  // A disabled link leaves the event unmarked, so a tap on it still counts for the row around it.
  if ((this as Link).getEnabled()) event.setMarked();
}

function stressId(stress: Stress): string {
  const id = Link._getARIAInvisibleTextId(`LINK_${stress.toUpperCase()}`);
  Object.assign(Link, { [`_sAriaLink${stress}Id`]: id });
  return id;
}

function showStress(link: Link, stress: Stress, isOn: boolean): void {
  if (isOn) stressId(stress);
  const node = link.getDomRef();
  // The class tells whether the change has been made already; if so, aria-describedby is left
  // alone.
  if (!node || node.classList.contains(`vekMLnk${stress}`) === isOn) return;
  node.classList.toggle(`vekMLnk${stress}`, isOn);
  // Both helpers are called detached from `Link` here, so neither may use `this`.
  (isOn ? Link._addToDescribedBy : Link._removeFromDescribedBy)(node, stressId(stress));
}

function otherDescriptions(node: Element, id: string): string[] {
  // Splitting an empty attribute gives one empty string, which the filter drops.
  return (node.getAttribute("aria-describedby") ?? "").split(/\s+/).filter((other) => other && other !== id);
}

declare global {
  interface VekTypes {
    "vek.m.Link": Link;
  }
}

export default Link;
