/*
 * Sets up a design time over one app and turns what the user does there into commands on one
 * stack. Gestures come in through the plugins' elementModified event, menu actions through the
 * public methods. Each of those first settles a pending cut or label edit; then it either makes a
 * command for run or opens a dialog that gets the stack itself. Before the stack executes a
 * command, run notes where the focus could go, and work that needs the redrawn overlays waits for
 * whenDrawn.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Element from "vek/ui/core/Element";
import DesignTime from "vek/ui/dt/DesignTime";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import Overlay from "vek/ui/dt/Overlay";
import OverlayRegistry from "vek/ui/dt/OverlayRegistry";
import ContextMenu from "vek/ui/dt/plugin/ContextMenu";
import CutPaste from "vek/ui/dt/plugin/CutPaste";
import TabHandling from "vek/ui/dt/plugin/TabHandling";
import FlexUtils from "vek/ui/fl/Utils";
import type FormElement from "vek/ui/layout/form/FormElement";
import type Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import script from "vek.util.script";
import type AddSimple from "../command/AddSimple";
import type BaseCommand from "../command/BaseCommand";
import CommandFactory from "../command/CommandFactory";
import type Stack from "../command/Stack";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";
import DragDrop from "../plugin/DragDrop";
import MultiSelection from "../plugin/MultiSelection";
import Remove from "../plugin/Remove";
import Rename from "../plugin/Rename";
import RTAElementMover from "../plugin/RTAElementMover";
import Selection from "../plugin/Selection";
import whenDrawn from "../plugin/whenDrawn";
import Utils from "../Utils";
import AddElementsDialog from "../ui/AddElementsDialog";
import SettingsDialog from "../ui/SettingsDialog";
import simpleForms from "../util/simpleForms";
import messages from "./messages";

const FORM = "vek.ui.comp.smartform.SmartForm";
const GROUP = "vek.ui.comp.smartform.Group";
const ROW = "vek.ui.comp.smartform.GroupElement";
const SECTION = "vek.uxap.ObjectPageSection";
/**
 * Dragging, cutting and the element mover share this list, so what can be dragged can also be cut.
 */
const MOVABLE_TYPES = [
  GROUP,
  ROW,
  "vek.ui.table.Column",
  SECTION,
  "vek.ui.layout.form.FormElement",
  "vek.ui.layout.form.FormContainer",
];
const SUPPORTED_BLOCKS = [GROUP, SECTION, "vek.uxap.ObjectPageLayout"];

/** The design time over an app with its plugins and dialogs: all that turns the user's gestures into commands. */
export default class Workbench {
  readonly designTime: DesignTime;
  readonly cutPaste: CutPaste;
  readonly remove: Remove;
  readonly rename: Rename;
  readonly menu = new ContextMenu();

  constructor(
    root: Element,
    stack: Stack,
    private readonly lifetime: Lifetime,
  ) {
    const elementMover = new RTAElementMover({ movableTypes: MOVABLE_TYPES });
    // These plugins only report a finished command, and run puts it on the stack. Rename gets the
    // stack itself instead.
    const reporting = { elementModified: (event: VekEvent) => this.run(event.getParameter("command")) };
    // The field is read when a drag or a label edit starts, not here: cutPaste is assigned only
    // further down, because it needs the mover and the reporting as well.
    const stopCut = () => this.cutPaste.stopCutAndPaste();
    const dragDrop = new DragDrop({ elementMover, draggableTypes: MOVABLE_TYPES, dragStarted: stopCut, ...reporting });
    this.cutPaste = new CutPaste({ movableTypes: MOVABLE_TYPES, elementMover, ...reporting });
    this.remove = new Remove(reporting);
    this.rename = new Rename({ commandStack: stack, editable: stopCut });
    const commanding = [dragDrop, this.cutPaste, this.remove];
    // The three plugins that make commands get their factory before the design time takes them
    // over.
    for (const plugin of commanding) plugin.setCommandFactory(CommandFactory);
    const selecting = [new Selection(), new MultiSelection({ multiSelectionTypes: [ROW] })];
    const plugins = [...commanding, this.rename, ...selecting, this.menu, new TabHandling()];
    this.designTime = lifetime.own(new DesignTime({ rootElements: [root], plugins }));
    Overlay.getOverlayContainer().classList.add("vekUiRta");
  }

  /**
   * The stack is kept in one place, the rename plugin, so run and the dialogs work on the same one
   * as a label edit.
   */
  private get stack(): Stack {
    return this.rename.getCommandStack();
  }

  /** Ends a pending cut, and takes a label that is being typed. */
  settle(): void {
    this.cutPaste.stopCutAndPaste();
    this.rename.stopEdit();
  }

  private run(command: BaseCommand | undefined): void {
    if (!command) return;
    // This has to be asked before the command runs, since afterwards the focused overlay may be
    // gone.
    const focused = Utils.getFocusedOverlay();
    if (focused) this.keepFocusNear(focused);
    this.stack.pushAndExecute(command);
  }

  /** The command may take the focused element away, and a user of the keyboard would have to start from the top. */
  private keepFocusNear(focused: ElementOverlay): void {
    // The order is the preference: the element itself, its next sibling, its previous one, then
    // each holder from the inside out.
    const near = [
      focused,
      Utils.getNextFocusableSiblingOverlay(focused),
      Utils.getPreviousFocusableSiblingOverlay(focused),
    ];
    for (let outer = focused.getParentElementOverlay(); outer; outer = outer.getParentElementOverlay())
      near.push(outer);
    // The finders are collected while the elements still stand, but called only after the drawing,
    // so each gives the element as it is by then. A missing sibling adds none.
    const finders = near.flatMap((overlay) => (overlay ? simpleForms.follow(overlay.getElementInstance()) : []));
    whenDrawn(this.designTime, this.lifetime, () => {
      // Focus that has settled elsewhere, such as in an input field, is left alone. It is moved
      // only if it has fallen back to the body or sits on an overlay that cannot be selected.
      if (document.activeElement !== document.body && Utils.getFocusedOverlay()?.isSelectable() !== false) return;
      finders
        .map((find) => OverlayRegistry.getOverlay(find()))
        .find((overlay) => overlay?.isSelectable())
        ?.focus();
    });
  }

  async addElements(selected: Element): Promise<void> {
    this.settle();
    // The settings dialog uses the same "dialog" key of the lifetime.
    const dialog = this.lifetime.renew("dialog").own(new AddElementsDialog({ commandStack: this.stack }));
    try {
      await dialog.open(selected);
    } catch (error) {
      log.error("The elements that can be added could not be found out", String(error));
      // Once the dialog is destroyed, the failure is only logged, as the user is no longer waiting
      // for its fields.
      if (!dialog.bIsDestroyed) await messages.showError("HEADER_FREP", "MSG_FIELDS_ERROR", error);
    }
  }

  /** The user goes on to name the new group. */
  addGroup(selected: Element): void {
    this.settle();
    const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(selected);
    // The id gets the prefix of the view, or else of the app component, so that it belongs to the
    // app. Without either, the bare generated id has to do.
    const scope = FlexUtils.getViewForControl(selected) ?? FlexUtils.getAppComponentForControl(selected);
    const newControlId = scope?.createId(script.uid()) ?? script.uid();
    const settings = { newControlId, labels: ["New Group"], index: analyzer._determineGroupIndex(selected) };
    const command = CommandFactory.getCommandFor(analyzer.getClosestType(selected) as Element, "Add", settings);
    this.run(command);
    // The overlay of the new group exists only after drawing. In a simple form the new control is
    // merely the title, so the group's id comes from the command; for other commands newControlId
    // is the group itself.
    whenDrawn(this.designTime, this.lifetime, () => {
      const overlay = OverlayRegistry.getOverlay(
        (command as Partial<AddSimple>)._getParentElementId?.() ?? newControlId,
      );
      if (overlay) this.rename.startEdit(overlay.setSelected(true));
    });
  }

  groupFields(rows: Element[]): void {
    this.settle();
    // The row on which the menu was opened takes the lead: its place in its group becomes the
    // index, while the selected rows are the fields to be grouped.
    const source = this.menu.getContextElement() as FormElement;
    const index = Utils.getClosestTypeForControl(source, GROUP)?.indexOfFormElement(source);
    const settings = { source, index, groupFields: rows, smartForm: Utils.getClosestTypeForControl(source, FORM) };
    this.run(
      CommandFactory.getCommandFor(Utils.findSupportedBlock(source, SUPPORTED_BLOCKS) as Element, "Group", settings),
    );
  }

  ungroupFields(row: Element): void {
    this.settle();
    this.run(CommandFactory.getCommandFor(row, "Ungroup", { smartForm: Utils.getClosestTypeForControl(row, FORM) }));
  }

  openSettings(element: Element): void {
    this.settle();
    this.lifetime
      .renew("dialog")
      .own(new SettingsDialog({ commandStack: this.stack }))
      .open(element);
  }
}
