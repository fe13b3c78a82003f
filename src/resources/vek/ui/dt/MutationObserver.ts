import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import OverlayUtil from "./OverlayUtil";
import ScrollLink from "./overlay/ScrollLink";

interface MutationObserver extends Declared<typeof MutationObserver> {
  _oLifetime: Lifetime;
}

/** Tells when the page outside the overlays has changed, was resized or has scrolled. */
const MutationObserver = defineClass("vek.ui.dt.MutationObserver").extends(
  ManagedObject,
  {
    library: "vek.ui.dt",
    events: {
      /** The type is "mutation", "resize" or "scroll"; only the first brings the two lists. */
      domChanged: {
        parameters: {
          type: { type: "string" },
          elementIds: { type: "string[]" },
          targetNodes: { type: "object[]" as Holding<Node[]> },
        },
      },
    },
  },
  {
    init() {
      this._oLifetime = new Lifetime();
      this._oLifetime.listen(window, "resize", () => this.fireDomChanged({ type: "resize" }));
      this._oLifetime.listen(document, "scroll", (event) => this._onScroll(event.target as Node), { capture: true });
      if (!window.MutationObserver) {
        log.error("Mutation Observer is not available");
        return;
      }
      this._oLifetime.own(new window.MutationObserver((records) => this._onMutations(records))).observe(document, {
        childList: true,
        subtree: true,
        characterData: true,
        attributeFilter: ["style", "class", "width", "height", "border"],
      });
    },

    _onScroll(node: Node): void {
      if (!OverlayUtil.isInOverlayContainer(node) && !ScrollLink.isFollowed(node))
        this.fireDomChanged({ type: "scroll" });
    },

    _onMutations(records: MutationRecord[]): void {
      const targetNodes = records
        .flatMap(({ type, target }) => (type === "characterData" ? (target.parentNode ?? []) : target))
        .filter((node) => !OverlayUtil.isInOverlayContainer(node));
      if (targetNodes.length === 0) return;
      const elementIds = targetNodes.flatMap((node) => OverlayUtil.getClosestOverlayForNode(node)?.getElement() ?? []);
      this.fireDomChanged({ type: "mutation", elementIds, targetNodes });
    },

    exit() {
      this._oLifetime.end();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.MutationObserver": MutationObserver;
  }
}

export default MutationObserver;
