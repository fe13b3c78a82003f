import encoder from "vek.util.encoder";
import Configuration from "../Configuration";
import type Control from "../Control";
import type Element from "../Element";
import ariaState, { type AriaState } from "./ariaState";
import placeholders from "./placeholders";
import writeIcon from "./writeIcon";
import writtenStyles from "./writtenStyles";

type Value = string | number | boolean | null | undefined;
/** What is empty or false is left out, so that `isOn && "name"` works. */
type Classes = string | false | 0 | null | undefined | readonly Classes[];

/** The attributes of a tag. Null and undefined leave one out; so does false, except for ARIA attributes. */
export interface Attributes {
  /** The element whose root this tag is: gives it the id, the custom data and the element's style classes. */
  root?: Element;
  class?: Classes;
  /** By CSS name; empty values are left out. */
  style?: Record<string, Value>;
  /** Role and state, without the prefix. For a `root`, what follows from its properties and labels is added. */
  aria?: AriaState;
  [name: string]: Value | object;
}

const VOID_TAG = /^(area|base|br|col|embed|hr|img|input|keygen|link|menuitem|meta|param|source|track|wbr)$/i;

const isAbsent = (value: unknown) => value === null || value === undefined || value === false;
const escaped = (value: unknown) => encoder.encodeHTML(String(value ?? ""));
/** For values that the caller has escaped or trusts: even so, none can end its attribute. */
const quotable = (text: string) => (text.includes('"') ? text.replaceAll('"', "&quot;") : text);

/** Collects markup. */
export default class MarkupWriter {
  _sMarkup = "";
  /** How many tags wait for their end. */
  _iOpen = 0;
  /** For the tag being written; each entry begins with a blank. */
  _sClasses = "";
  _sStyles = "";
  /** The control being drawn, until its own style classes have been written. */
  _oClassOwner: Element | undefined = undefined;

  static isVoidTag = (tag: string): boolean => VOID_TAG.test(tag);

  /** Writes a whole start tag. Every value is escaped. */
  open(tag: string, attributes?: Attributes): this {
    return this.openStart(tag, attributes).openEnd();
  }

  /** Begins a start tag, to which hooks can add attributes, classes and styles until `openEnd`. */
  openStart(tag: string, attributes?: Attributes): this {
    this._sMarkup += `<${tag}`;
    if (!VOID_TAG.test(tag)) this._iOpen++;
    return attributes ? this.attributes(attributes) : this;
  }

  attributes(attributes: Attributes): this {
    const { root } = attributes;
    if (root) this.writeElementData(root)._addOwnClasses(root);
    for (const name in attributes) {
      const value = attributes[name];
      if (name === "root" || value === null || value === undefined) continue;
      if (name === "class") this._addClasses(value as Classes);
      else if (name === "style") this._addStyles(value as Record<string, Value>);
      else if (name === "aria") this.writeAccessibilityState(root, value as AriaState);
      else if (value !== false || name.startsWith("aria-")) this.writeAttributeEscaped(name, value);
    }
    return this;
  }

  openEnd(): this {
    this.writeClasses(false).writeStyles()._sMarkup += ">";
    return this;
  }

  close(tag: string): this {
    this._sMarkup += `</${tag}>`;
    this._iOpen--;
    return this;
  }

  /** Writes a tag that holds at most a text. */
  element(tag: string, attributes?: Attributes, text?: Value): this {
    this.open(tag, attributes);
    if (text !== undefined) return this.writeEscaped(text).close(tag);
    return VOID_TAG.test(tag) ? this : this.close(tag);
  }

  /** Writes markup as it is. */
  write(...texts: Value[]): this {
    for (const text of texts) this._sMarkup += text ?? "";
    return this;
  }

  writeEscaped(text: Value, keepLineBreaks?: boolean): this {
    this._sMarkup += keepLineBreaks
      ? String(text ?? "")
          .split(/\r\n|\r|\n/)
          .map(escaped)
          .join("<br>")
      : escaped(text);
    return this;
  }

  writeAttribute(name: string, value: unknown): this {
    this._sMarkup += ` ${name}="${quotable(String(value))}"`;
    return this;
  }

  writeAttributeEscaped(name: string, value: unknown): this {
    this._sMarkup += ` ${name}="${escaped(value)}"`;
    return this;
  }

  addClass(name?: string | false | null): this {
    if (name) this._sClasses += ` ${name}`;
    return this;
  }

  /** @param owner Whose style classes to add. By default those of the control being drawn, once; none for false. */
  writeClasses(owner: Element | boolean | undefined = this._oClassOwner): this {
    if (owner) this._addOwnClasses(owner === true ? this._oClassOwner : owner);
    if (this._sClasses) this._sMarkup += ` class="${quotable(this._sClasses.slice(1))}"`;
    this._sClasses = "";
    return this;
  }

  addStyle(name: string, value: Value): this {
    if (!isAbsent(value) && value !== "") this._sStyles += ` ${name}: ${value};`;
    return this;
  }

  writeStyles(): this {
    if (this._sStyles) this._sMarkup += ` ${writtenStyles.attribute}="${quotable(this._sStyles.slice(1))}"`;
    this._sStyles = "";
    return this;
  }

  writeControlData(control: Control): this {
    return this.writeElementData(control);
  }

  writeElementData(element: Element): this {
    const id = element.getId();
    // An id holds nothing that needs escaping.
    if (id) this._sMarkup += ` id="${id}" data-vek-ui="${id}"`;
    if (!element._mAggregations?.customData) return this;
    for (const entry of element.getCustomData()) {
      const attribute = entry._checkWriteToDom(element);
      if (attribute) this.writeAttributeEscaped(attribute.key, attribute.value);
    }
    return this;
  }

  writeInvisiblePlaceholderData(element: Element): this {
    const id = placeholders.invisibleId(element);
    return this.write(
      ` id="${id}" class="vekUiHiddenPlaceholder" data-vek-ui="${id}" ${writtenStyles.attribute}="display: none;" aria-hidden="true" `,
    );
  }

  /** Writes role and ARIA attributes: those that follow from the element, changed by the given ones. */
  writeAccessibilityState(elementOrState?: Element | AriaState | null, state?: AriaState | null): this {
    if (!Configuration.current.getAccessibility()) return this;
    const hasElement = state !== undefined || typeof elementOrState?.getMetadata === "function";
    const all = hasElement ? ariaState(elementOrState as Element, state) : ariaState(null, elementOrState as AriaState);
    for (const name in all) {
      const value = all[name];
      if (value === null || value === undefined || value === "") continue;
      this.writeAttributeEscaped(name === "role" ? name : `aria-${name}`, value);
    }
    return this;
  }

  /** Writes a glyph for an icon URI, and an image for any other. */
  writeIcon(uri: string, classes?: string | string[] | null, attributes?: Record<string, Value> | null): this {
    writeIcon(this, uri, [classes || []].flat(), attributes ?? {});
    return this;
  }

  getConfiguration(): Configuration {
    return Configuration.current;
  }

  /** @deprecated Does nothing. */
  translate(_key?: string): void {}

  /** @deprecated Does nothing. */
  writeAcceleratorKey(): this {
    return this;
  }

  _addOwnClasses(owner?: Element): void {
    if (owner === this._oClassOwner) this._oClassOwner = undefined;
    const names = (owner as Partial<Control> | undefined)?.aCustomStyleClasses;
    if (names?.length) this._addClasses(names);
  }

  _addClasses(classes: Classes): void {
    if (typeof classes === "string") this.addClass(escaped(classes));
    else if (classes) for (const entry of classes) this._addClasses(entry);
  }

  _addStyles(styles: Record<string, Value>): void {
    for (const name in styles) if (!isAbsent(styles[name])) this.addStyle(name, escaped(styles[name]));
  }
}
