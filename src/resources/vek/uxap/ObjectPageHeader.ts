/*
 * Builds the title bar and keeps its actions within their share of the line. Before each drawing,
 * `_prepareActions` gives each visible button a twin in the overflow menu; after it,
 * `_adaptLayout` measures the drawn line and splits the actions between line and menu. The same
 * pass runs on a resize and after a change to an action. `_aOverflowing` records the actions that
 * are out of the line, and `_oActionSheetButtonMap` leads from an action to its twin. Inner
 * controls come from `_getInternalAggregation`, which the renderers use as well.
 */
import type ActionSheet from "vek/m/ActionSheet";
import type Breadcrumbs from "vek/m/Breadcrumbs";
import Button from "vek/m/Button";
import standIns from "vek/m/popover/standIns";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import getText from "./getText";
import innerControls from "./header/innerControls";
import internalVisibility from "./header/internalVisibility";
import pageOf from "./header/pageOf";
import library from "./library";
import ObjectPageHeaderActionButton from "./ObjectPageHeaderActionButton";

/**
 * `position` is written by `_adaptActions`, as the tie-breaker for sorting. Plain buttons have no
 * `getImportance`.
 */
type Action = Button & typeof internalVisibility & { position?: number; getImportance?(): string };

interface ObjectPageHeader extends Declared<typeof ObjectPageHeader> {
  _oExpandButton: Button;
  _oPlaceholder?: Control;
  _bImageFailed?: boolean;
  _bActionsPadding?: boolean;
  _oOverflowActionSheet: ActionSheet;
  _oOverflowButton: Button;
  /** By the action's id: the button that stands for it in the menu. */
  _oActionSheetButtonMap: Record<string, Button>;
  /** The actions that have a twin, until the next drawing. */
  _aAdaptedActions: Action[];
  /**
   * The actions that are out of the line for now. `_setActionButtonVisibility` keeps this list in
   * step with the buttons.
   */
  _aOverflowing: Action[];
  /** The share of the line that the actions may take. */
  _iAvailablePercentageForActions: number;
}

const ON = { type: "boolean", defaultValue: true } as const;
const OFF = { type: "boolean", defaultValue: false } as const;
/** `domRef` is the node to open a popover at. */
const MARK_PRESS = { parameters: { domRef: { type: "object" } } } as const;
/**
 * One hidden aggregation for each factory in `innerControls`, under the same name, so that
 * `_getInternalAggregation` can use one name for both.
 */
const HIDDEN: object = Object.fromEntries(
  Object.keys(innerControls).map((name) => [
    name,
    { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
  ]),
);

/**
 * The order of the names is the ranking: a later name outranks an earlier one.
 */
const RANKS: string[] = Object.keys(library.Importance);

/** The title bar of an object page. */
const ObjectPageHeader = defineClass("vek.uxap.ObjectPageHeader").extends(
  Control,
  {
    library: "vek.uxap",
    properties: {
      objectTitle: { type: "string" },
      objectSubtitle: { type: "string" },
      /** An image or an icon. */
      objectImageURI: { type: "string" },
      objectImageShape: { type: "vek.uxap.ObjectPageHeaderPictureShape", defaultValue: "Square" },
      /** Shows an icon where the image is missing. */
      showPlaceholder: OFF,
      headerDesign: { type: "vek.uxap.ObjectPageHeaderDesign", defaultValue: "Light" },
      // What is not always visible appears when the header content has scrolled away.
      isObjectIconAlwaysVisible: ON,
      isObjectTitleAlwaysVisible: ON,
      isObjectSubtitleAlwaysVisible: ON,
      isActionAreaAlwaysVisible: ON,
      showTitleSelector: OFF,
      /** Allows the favourite and flag marks. */
      showMarkers: OFF,
      markFavorite: OFF,
      markFlagged: OFF,
      /** Takes the place of the mark for unsaved changes. */
      markLocked: OFF,
      markChanges: OFF,
    },
    defaultAggregation: "actions",
    aggregations: {
      ...HIDDEN,
      navigationBar: { type: "vek.m.Bar", multiple: false },
      breadCrumbsLinks: { type: "vek.m.Link", singularName: "breadCrumbLink" },
      actions: { type: "vek.ui.core.Control", singularName: "action" },
      sideContentButton: { type: "vek.m.Button", multiple: false },
    },
    events: { titleSelectorPress: MARK_PRESS, markLockedPress: MARK_PRESS, markChangesPress: MARK_PRESS },
  },
  {
    init(): void {
      this._oActionSheetButtonMap = {};
      this._aAdaptedActions = [];
      this._aOverflowing = [];
      this._iAvailablePercentageForActions = 0.4;
      this._oOverflowActionSheet = this._getInternalAggregation("_overflowActionSheet");
      // Hidden until `_adaptOverflow` finds something in the menu.
      this._oOverflowButton = this._getInternalAggregation<Button>("_overflowButton").addStyleClass("vekUiHidden");
      this._oExpandButton = this._getInternalAggregation("_expandButton");
      this._oExpandButton.addStyleClass("vekUxAPObjectPageHeaderExpandButton");
      this._getInternalAggregation("_breadCrumbs");
      this._watchSize(() => this._onHeaderResize());
      this.attachEvent("_change", this._onPropertyChange, this);
    },

    // Creates the control at the first request and returns the same one afterwards. The id drops
    // the underscore: `_favIconCont` becomes the header's id plus `-favIconCont`.
    _getInternalAggregation<Inner = Control>(name: string): Inner {
      if (!this.getAggregation(name)) {
        this.setAggregation(name, innerControls[name](this, `${this.getId()}-${name.slice(1)}`), true);
      }
      return this.getAggregation<Inner>(name);
    },

    _onPropertyChange(event: VekEvent): void {
      const name = event.getParameter("name");
      if (name === "objectTitle") this.fireEvent("_titleChange", { newValue: this.getObjectTitle() });
      if (name === "objectImageURI") {
        // A new address deserves a new attempt, so the failure is forgotten. Both image controls,
        // for the title bar and for the header content, are destroyed, and the next drawing
        // creates them from the new address.
        this._bImageFailed = false;
        this.destroyAggregation("_objectImage", "KeepDom").destroyAggregation("_objectImageCont", "KeepDom");
      }
      pageOf(this)?._onHeaderTitleChange(event);
    },

    // Stays true when an image has failed to load, unlike `_showsImage`, so the picture's
    // container is still drawn.
    _hasPicture(): boolean {
      return Boolean(this.getObjectImageURI()) || this.getShowPlaceholder();
    },

    _showsImage(): boolean {
      return Boolean(this.getObjectImageURI()) && !this._bImageFailed;
    },

    // From here on `_showsImage` is false until `objectImageURI` changes. The header content is
    // redrawn too if it shows the title, because it draws a picture of its own.
    _handleImageNotFoundError(): void {
      this._bImageFailed = true;
      this.invalidate();
      if (pageOf(this)?.getShowTitleInHeaderContent()) pageOf(this)?._getHeaderContent().invalidate();
    },

    onBeforeRendering(): void {
      const side = this.getSideContentButton();
      if (side && !side.getTooltip()) side.setTooltip(getText("TOOLTIP_OP_SHOW_SIDE_CONTENT"));
      if (this.getShowPlaceholder()) this._oPlaceholder = this._getInternalAggregation("_placeholder");
      this._getInternalAggregation("_titleArrowIcon").setVisible(this.getShowTitleSelector());
      // The empty suffix is for the icons in the title bar, `Cont` for those in the header
      // content.
      for (const place of ["", "Cont"]) {
        this._getInternalAggregation(`_favIcon${place}`).setVisible(this.getMarkFavorite());
        this._getInternalAggregation(`_flagIcon${place}`).setVisible(this.getMarkFlagged());
      }
      this._prepareActions();
    },

    onAfterRendering(): void {
      // Comes before the page adjusts its header heights, since moving actions into the menu can
      // change the height of the line.
      this._adaptLayout();
      this._shiftHeaderTitle();
      this._oExpandButton.getDomRef()?.setAttribute("aria-expanded", String(pageOf(this)?._oHeader.isExpanded));
      if (pageOf(this)?._bDomReady) pageOf(this)?._adjustHeaderHeights();
    },

    _onHeaderResize(): void {
      this._adaptLayout();
    },

    _adaptObjectPageHeaderIndentifierLine(): void {
      const [line, subtitle, title] = ["identifierLine", "subtitle", "innerTitle"].map((part) => this.getDomRef(part));
      if (!line || !subtitle || !title) return;
      const picture = line.querySelector<HTMLElement>(".vekUxAPObjectPageHeaderObjectImageContainer");
      const taken = (this.getDomRef("actions")?.offsetWidth ?? 0) + (picture?.offsetWidth ?? 0);
      const tolerance = line.closest(".vekUiSizeCompact") ? 7 : 3;
      // The class has to go before measuring, or the result of the previous run would influence
      // this one.
      subtitle.classList.remove("vekOPHSubtitleBlock");
      const distance = Math.abs(subtitle.getBoundingClientRect().bottom - title.getBoundingClientRect().bottom);
      // Bottom edges that lie apart mean that the subtitle does not share the title's last line.
      // With bottoms at 40 and 52, the distance of 12 exceeds either tolerance and the subtitle
      // becomes a block.
      subtitle.classList.toggle("vekOPHSubtitleBlock", distance > tolerance);
      // The text gets what actions and picture leave, less 5 per cent of the line. In a line of
      // 1000 pixels with actions of 250 and a picture of 100, that is 0.95 - 0.35, so 60%.
      this.getDomRef("identifierLineContainer")?.style.setProperty(
        "width",
        `${(0.95 - taken / line.clientWidth) * 100}%`,
      );
    },

    /** Makes room for the page's scroll bar. */
    _shiftHeaderTitle(): void {
      const [page, actions] = [pageOf(this), this.getDomRef("actions")];
      if (!page || !actions) return;
      const { sStyleAttribute: side, iMarginalsOffset } = page._calculateShiftOffset();
      // Fixes the current offset as an inline style; a value that is no number, such as `auto`,
      // counts as 0.
      actions.style[side] = `${Number.parseInt(getComputedStyle(actions)[side], 10) || 0}px`;
      page._shiftHeader(side, `${iMarginalsOffset}px`);
    },

    _getActionsPaddingStatus(): boolean {
      return Boolean(this._bActionsPadding);
    },

    // Changes the drawn node at once and keeps the state for the renderer, which would otherwise
    // lose the class at the next drawing.
    _setActionsPaddingStatus(isExpanded: boolean): void {
      this._bActionsPadding = isExpanded;
      this.getDomRef("actions")?.classList.toggle("vekUxAPObjectPageHeaderIdentifierActionsNoPadding", isExpanded);
    },

    _handleExpandPress(): void {
      pageOf(this)?._handleExpandButtonPress();
    },

    _handleArrowPress(event: VekEvent): void {
      this.fireTitleSelectorPress(pressed(event));
    },

    _handleLockPress(event: VekEvent): void {
      this.fireMarkLockedPress(pressed(event));
    },

    _handleChangesPress(event: VekEvent): void {
      this.fireMarkChangesPress(pressed(event));
    },

    // Actions for which there is no room move into a menu

    _prepareActions(): void {
      // Undoes the previous preparation first, so that listeners and menu buttons do not pile up
      // from drawing to drawing.
      this._releaseActions();
      const actions = this.getActions();
      // A single action gets a twin only if it shows its text. A lone icon takes no more room than
      // the overflow button would, so it stays in the line.
      if (actions.length <= 1 && !this._hasOneButtonShowText(actions)) return;
      // Controls that are not buttons get no twin and therefore stay in the line.
      for (const button of actions.filter((action): action is Button => action instanceof Button)) {
        // A plain button lacks `_setInternalVisible`, which `_setActionButtonVisibility` calls, so
        // the methods are mixed into the instance.
        const action = (
          button instanceof ObjectPageHeaderActionButton ? button : Object.assign(button, internalVisibility)
        ) as Action;
        if (action.getType() === "Default" || action.getType() === "Unstyled")
          action.setProperty("type", "Transparent");
        // Attached after the type has been set, so that the header does not react to its own
        // change. Invisible actions are watched too, because becoming visible calls for a redraw
        // that gives them a twin.
        this._aAdaptedActions.push(action.attachEvent("_change", this._onActionChange, this));
        if (!action.getVisible()) continue;
        this._oActionSheetButtonMap[action.getId()] = this._createActionSheetButton(action);
        this._oOverflowActionSheet.addButton(this._oActionSheetButtonMap[action.getId()]);
      }
    },

    // Returns the actions to the line before their twins are destroyed. This also empties
    // `_aOverflowing` and removes the entries in `standIns`.
    _releaseActions(): void {
      for (const action of [...this._aOverflowing]) this._setActionButtonVisibility(action, true);
      for (const action of this._aAdaptedActions.splice(0)) action.detachEvent("_change", this._onActionChange, this);
      this._oOverflowActionSheet.destroyButtons();
      this._oActionSheetButtonMap = {};
    },

    // True for exactly one button whose text is drawn. An `ObjectPageHeaderActionButton` with
    // `hideText` set counts as showing none.
    _hasOneButtonShowText([only, ...others]: Control[]): boolean {
      if (others.length > 0 || !(only instanceof Button) || !only.getText()) return false;
      return !(only instanceof ObjectPageHeaderActionButton) || !only.getHideText();
    },

    // The twin starts invisible, and `_adaptOverflow` shows it when its action leaves the line. A
    // press is passed on to the action, so its own handlers run.
    _createActionSheetButton(action: Button): Button {
      return mirror(action, new Button({ visible: false, press: () => action._press() }));
    },

    _onActionChange(event: VekEvent): void {
      const action = event.getSource() as Button;
      const twin = this._oActionSheetButtonMap[action.getId()];
      if (twin) mirror(action, twin);
      // Twins exist only for visible actions, so a change of visibility needs a full drawing with
      // `_prepareActions`. For other changes a new measurement is enough.
      if (event.getParameter("name") === "visible") this.invalidate();
      // Once the action has been drawn with its change.
      else this.lifetime.start("adapt", 0, () => this._adaptLayout());
    },

    // The order matters: the actions return to the line to be measured, the surplus leaves it, the
    // menu follows, and only then does the text get the remaining width, in which the breadcrumbs
    // fold.
    _adaptLayout(): void {
      const width = this.getDomRef("identifierLine")?.clientWidth;
      // Without a drawn line, or with one of no width, there is nothing to measure and the present
      // split stays.
      if (!width) return;
      const available = width * this._iAvailablePercentageForActions;
      // An action outside the line would measure 0, and the sum below would come out too small.
      for (const action of [...this._aOverflowing]) this._setActionButtonVisibility(action, true);
      if (this._getActionsWidth() > available) this._adaptActions(available);
      this._adaptOverflow();
      this._adaptObjectPageHeaderIndentifierLine();
      this._getInternalAggregation<Breadcrumbs>("_breadCrumbs")._fold();
    },

    _getActionsWidth(): number {
      return this.getActions().reduce((sum, action) => sum + widthOf(action), 0);
    },

    // Gives out room by importance, with the overflow button's width taken off first. With 400
    // available, a button of 40 and actions of 150, 150 and 100, `used` grows to 190, 340 and 440:
    // the first two stay and the third moves into the menu. `used` never shrinks, so once one
    // action is out, the less important ones after it follow even if they are narrower. In the
    // phone scenario each action with a twin moves.
    _adaptActions(available: number): void {
      const isPhone = library.Utilities.isPhoneScenario();
      const actions = this.getActions().map((action, position) => Object.assign(action, { position }) as Action);
      // The class has to go first, because a hidden button measures 0.
      let used = widthOf(this._oOverflowButton.removeStyleClass("vekUiHidden"));
      // Sorts the new array made by `map`, so the order of the aggregation itself is untouched.
      for (const action of actions.sort(this._sortActionsByImportance)) {
        if (!this._oActionSheetButtonMap[action.getId()]) continue;
        used += widthOf(action);
        this._setActionButtonVisibility(action, available > used && !isPhone);
      }
    },

    // More important actions come first, and equal ones keep their order in the aggregation. An
    // action without `getImportance` counts as `High`.
    _sortActionsByImportance(first: Action, second: Action): number {
      const rank = (action: Action) => RANKS.indexOf(action.getImportance?.() ?? "High");
      return rank(second) - rank(first) || (first.position ?? 0) - (second.position ?? 0);
    },

    _setActionButtonVisibility(action: Action, visible: boolean): void {
      // The action is removed before it may be added, so it is listed once at most, however often
      // this is called.
      this._aOverflowing = [...this._aOverflowing.filter((other) => other !== action), ...(visible ? [] : [action])];
      action._setInternalVisible(visible);
      // What an action opens from the menu is held by the menu's button.
      if (visible) standIns.delete(action);
      else standIns.set(action, () => this._oOverflowButton);
    },

    /** The menu offers what the line does not. */
    _adaptOverflow(): void {
      // Shows a twin exactly while its action is out of the line, so no action is offered twice.
      for (const [id, twin] of Object.entries(this._oActionSheetButtonMap)) {
        twin.setVisible(this._aOverflowing.some((action) => action.getId() === id));
      }
      this._oOverflowButton.toggleStyleClass("vekUiHidden", this._aOverflowing.length === 0);
    },

    _handleOverflowButtonPress(): void {
      this._oOverflowActionSheet.openBy(this._oOverflowButton);
    },

    exit(): void {
      // Detaches the header from its actions and takes them out of `standIns`, which is shared
      // beyond this header.
      this._releaseActions();
    },
  },
);

const pressed = (event: VekEvent) => ({ domRef: (event.getSource() as Control).getDomRef() as HTMLElement });

// The links are held by the inner breadcrumbs, not by the header. The getter does not create that
// control; `init` has already done so.
handOverAggregation(
  ObjectPageHeader.prototype,
  "breadCrumbsLinks",
  (header) => header.getAggregation<Breadcrumbs | null>("_breadCrumbs"),
  "links",
);

function mirror(action: Button, twin: Button): Button {
  // An action with only an icon lends its tooltip as text, so that its menu entry is not left
  // without words.
  twin.setText(action.getText() || action.getTooltip_AsString()).setIcon(action.getIcon());
  return twin.setEnabled(action.getEnabled());
}

/** With the gap to its neighbour. */
function widthOf(control: Control): number {
  const node = control.getDomRef();
  // Counts a control that is not drawn, or hidden, as taking no room, not even a gap.
  if (!node?.offsetWidth) return 0;
  // A `columnGap` of `normal` is no number and counts as 0. A button of 120 pixels with a gap of 8
  // gives 128.
  return node.offsetWidth + (Number.parseFloat(getComputedStyle(node.parentElement as Element).columnGap) || 0);
}

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageHeader": ObjectPageHeader;
  }
}

export default ObjectPageHeader;
