import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type SimpleForm from "vek/ui/layout/form/SimpleForm";
import log from "vek.util.log";
import type AggregationOverlay from "../AggregationOverlay";
import CommandFactory, { type Command, type Factory } from "../command/CommandFactory";
import type DesignTime from "../DesignTime";
import DOMUtil from "../DOMUtil";
import type ElementOverlay from "../ElementOverlay";
import ElementUtil from "../ElementUtil";
import OverlayRegistry from "../OverlayRegistry";
import OverlayUtil, { type ParentInformation } from "../OverlayUtil";

interface ElementMover extends Declared<typeof ElementMover> {
  _oMovedOverlay: ElementOverlay | undefined;
  /** Where the element stood when the move began. */
  _oSource: ParentInformation | undefined;
}

/** Knows what may move and where to, moves it, and in the end has the command made that tells of the move. */
const ElementMover = defineClass("vek.ui.dt.plugin.ElementMover").extends(
  ManagedObject,
  {
    library: "vek.ui.dt",
    properties: {
      commandFactory: { type: "object" as Holding<Factory>, defaultValue: CommandFactory as unknown },
      movableTypes: { type: "string[]", defaultValue: ["vek.ui.core.Element"] },
    },
  },
  {
    isMovableType(element: Element): boolean {
      return (this.getMovableTypes() ?? []).some((type) => ElementUtil.isInstanceOf(element, type));
    },

    /** For subclasses to narrow. */
    checkMovable(_overlay: ElementOverlay): boolean {
      return true;
    },

    _markIfMovable(overlay: ElementOverlay): void {
      if (this.isMovableType(overlay.getElementInstance()) && this.checkMovable(overlay)) overlay.setMovable(true);
    },

    getMovedOverlay(): ElementOverlay | undefined {
      return this._oMovedOverlay;
    },

    setMovedOverlay(overlay?: ElementOverlay | null): void {
      this._oMovedOverlay = overlay ?? undefined;
      this._oSource = overlay ? OverlayUtil.getParentInformation(overlay) : undefined;
    },

    /** A root has no place to leave, and an aggregation for one element must not lose the one that it has. */
    checkTargetZone(zone: AggregationOverlay): boolean {
      const moved = this._oMovedOverlay?.getElementInstance();
      if (!moved || this._oSource?.index === -1 || !DOMUtil.isVisible(zone.getDomRef())) return false;
      const [parent, name] = [zone.getElementInstance(), zone.getAggregationName()];
      if (!ElementUtil.isValidForAggregation(parent, name, moved)) return false;
      const isMultiple = parent.getMetadata().getManagedAggregation(name)?.multiple;
      return (
        isMultiple || [null, moved].includes(ElementUtil.getAggregation(parent, name)[0] ?? parent.getAggregation(name))
      );
    },

    activateAllValidTargetZones(designTime: DesignTime | null, styleClass?: string): void {
      for (const overlay of designTime?.getElementOverlays() ?? []) this.activateTargetZonesFor(overlay, styleClass);
    },

    deactivateAllTargetZones(designTime: DesignTime | null, styleClass?: string): void {
      for (const overlay of designTime?.getElementOverlays() ?? []) this.deactivateTargetZonesFor(overlay, styleClass);
    },

    activateTargetZonesFor(overlay: ElementOverlay, styleClass?: string): void {
      for (const zone of overlay.getAggregationOverlays()) {
        if (this.checkTargetZone(zone)) zone.setTargetZone(true).addStyleClass(styleClass);
      }
    },

    deactivateTargetZonesFor(overlay: ElementOverlay, styleClass?: string): void {
      for (const zone of overlay.getAggregationOverlays()) zone.setTargetZone(false).removeStyleClass(styleClass);
    },

    /** The moved element takes the target's place. */
    repositionOn(moved: ElementOverlay, target: ElementOverlay): void {
      const { parent, aggregation, index } = OverlayUtil.getParentInformation(target);
      if (!parent || index === -1) return;
      move(moved, (element) => ElementUtil.insertAggregation(parent, aggregation, element, index));
    },

    insertInto(moved: ElementOverlay, zone: AggregationOverlay): void {
      if (zone === moved.getParentAggregationOverlay()) return;
      move(moved, (element) =>
        ElementUtil.addAggregation(zone.getElementInstance(), zone.getAggregationName(), element),
      );
    },

    /** There is no command for a root, nor for an element that has ended on its way. */
    buildMoveEvent(): Command | undefined {
      const moved = this._oMovedOverlay;
      if (!moved || moved._bIsBeingDestroyed || !this._oSource?.publicParent) return undefined;
      const { index: sourceIndex, ...source } = this._oSource;
      const { index: targetIndex, ...target } = OverlayUtil.getParentInformation(moved);
      const command = this.getCommandFactory().getCommandFor(
        this._oSource.publicParent,
        "Move",
        { movedElements: [{ element: moved.getElementInstance(), sourceIndex, targetIndex }], source, target },
        OverlayRegistry.getOverlay(source.publicParent)?.getDesignTimeMetadata(),
      );
      // So far only the inner form has changed.
      if (command?.getMetadata().getName() === "vek.ui.dt.command.SimpleFormMove") command.execute();
      if (!command)
        log.error(`Invalid move action in design time metadata of ${source.parent?.getMetadata().getName()}`);
      return command ?? undefined;
    },

    _findAfterHook(name: string, moved: ElementOverlay): { method: unknown; context: ElementOverlay } | undefined {
      const context = moved.getPublicParentElementOverlay();
      const aggregation = moved.getFirstHiddenAggregationOverlay()?.getAggregationName() ?? "";
      const method = context?.getDesignTimeMetadata()?.getAggregations()[aggregation]?.[name];
      return context && method ? { method, context } : undefined;
    },
  },
);

/** A simple form keeps its flat list while a part moves within its inner form: the command needs the former order. */
function move(overlay: ElementOverlay, change: (element: Element) => void): void {
  const holder = overlay.getFirstHiddenAggregationOverlay()?.getElementInstance();
  const run = () => change(overlay.getElementInstance());
  if (ElementUtil.isInstanceOf(holder, "vek.ui.layout.form.SimpleForm")) (holder as SimpleForm)._changeForm(run);
  else run();
}

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.ElementMover": ElementMover;
  }
}

export default ElementMover;
