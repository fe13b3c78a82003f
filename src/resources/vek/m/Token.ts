import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import sharedText from "./helpers/sharedText";
import type Tokenizer from "./Tokenizer";

interface Token extends Declared<typeof Token> {
  _deleteIcon: Icon;
  _sAriaTokenLabelId: string;
  _sAriaTokenDeletableId: string;
}

/** A small box that stands for one chosen value. */
const Token = defineClass("vek.m.Token").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      selected: { type: "boolean", defaultValue: false },
      key: { type: "string", defaultValue: "" },
      text: { type: "string", defaultValue: "" },
      /** Whether the user can delete it. */
      editable: { type: "boolean", defaultValue: true },
      textDirection: { type: "vek.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    },
    aggregations: { deleteIcon: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" } },
    associations: {
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { delete: {}, press: {}, select: {}, deselect: {} },
  },
  {
    init() {
      this._sAriaTokenLabelId = sharedText("TOKEN_ARIA_LABEL").getId();
      this._sAriaTokenDeletableId = sharedText("TOKEN_ARIA_DELETABLE").getId();
      this._deleteIcon = new Icon(`${this.getId()}-icon`, {
        src: "vek-icon://sys-cancel",
        noTabStop: true,
        useIconTooltip: false,
      }).addStyleClass("vekMTokenIcon");
      this._deleteIcon.attachPress((event) => {
        this._getTokenizer()?._onTokenDelete(this);
        this.fireDelete();
        event.preventDefault();
      });
      this.setAggregation("deleteIcon", this._deleteIcon, true);
    },

    _getTokenizer(): Tokenizer | undefined {
      const parent = this.getParent() as Tokenizer | null;
      return parent?._onTokenSelect ? parent : undefined;
    },

    _isDeletable(): boolean {
      return this.getEditable() && this._getTokenizer()?._isChangeable() !== false;
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const token = (this as Token).setProperty("selected", selected, true);
      const node = token.getDomRef();
      node?.classList.toggle("vekMTokenSelected", token.getSelected());
      node?.setAttribute(token._getTokenizer() ? "aria-selected" : "aria-pressed", String(token.getSelected()));
      return this;
    },

    /** Unlike the setter, this tells the listeners. */
    _changeSelection(selected: boolean): void {
      if (selected === this.getSelected()) return;
      this.setSelected(selected).fireEvent(selected ? "select" : "deselect");
    },

    setEditable<This>(this: This, editable?: boolean | null): This {
      const token = (this as Token).setProperty("editable", editable, true);
      token.getDomRef()?.classList.toggle("vekMTokenReadOnly", !token._isDeletable());
      token._getTokenizer()?.invalidate();
      return this;
    },

    /** The focus stays where a selection with Shift begins. A finger is left alone, or it could not tap or scroll. */
    ontouchstart(event: ControlEvent) {
      if (event.originalEvent?.type !== "touchstart") event.preventDefault();
    },

    ontap(event: ControlEvent) {
      if (!dom.containsOrEquals(this._deleteIcon.getDomRef(), event.target)) this._onTokenPress(event);
    },

    onvekspace(event: ControlEvent) {
      this._onTokenPress(event);
      event.preventDefault();
      event.stopPropagation();
    },

    onkeydown(event: ControlEvent) {
      if (event.keyCode === KeyCodes.SPACE && (event.ctrlKey || event.metaKey)) this.onvekspace(event);
    },

    _onTokenPress({ ctrlKey, metaKey, shiftKey }: ControlEvent): void {
      const toggles = ctrlKey || metaKey;
      const wasSelected = this.getSelected();
      const selected = !toggles || !wasSelected;
      this.setSelected(selected).firePress();
      if (selected !== wasSelected) this.fireEvent(selected ? "select" : "deselect");
      this._getTokenizer()?._onTokenSelect(this, toggles, shiftKey);
      if (this.getSelected()) this.focus();
    },

    onvekbackspace(event: ControlEvent) {
      this._deleteToken(event);
    },

    onvekdelete(event: ControlEvent) {
      this._deleteToken(event);
    },

    _deleteToken(event: ControlEvent): void {
      if (!this._getTokenizer() && this.getEditable()) this.fireDelete();
      event.preventDefault();
    },

    onvekfocusleave(_event: ControlEvent) {
      if (!this._getTokenizer()) this.setSelected(false);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Token": Token;
  }
}

export default Token;
