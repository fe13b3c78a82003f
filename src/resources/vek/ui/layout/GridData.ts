/*
 * Holds the wishes of one control for its place in a grid and answers what span it has at a size.
 * The properties for a single size go before the `span` text, and what neither of them says is
 * left to the renderer. Accessors under the former names are put on the prototype when the module
 * loads, and work on the current properties. A flag records whether XL has been given a line break
 * of its own.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";
import log from "vek.util.log";
import sizeClasses, { type Size } from "./sizeClasses";

interface GridData extends Declared<typeof GridData> {
  /** Classes that a layout wants on the control's cell. */
  _sStylesInternal: string | undefined;
  /**
   * Needed because the value false alone can't tell a `linebreakXL` that was set from one that was
   * never touched.
   */
  _bLinebreakXLChanged: boolean;
}

/**
 * As a span, 0 stands for "not set".
 */
const COLUMNS = { type: "int", defaultValue: 0 } as const;
const ON = { type: "boolean", defaultValue: true } as const;
const OFF = { type: "boolean", defaultValue: false } as const;

/** Where a control stands in a grid of twelve columns, for each size. What is not said for XL follows L. */
const GridData = defineClass("vek.ui.layout.GridData").extends(
  LayoutData,
  {
    library: "vek.ui.layout",
    properties: {
      /** Such as "XL3 L4 M6 S12". The properties for one size come first. */
      span: { type: "string" },
      ...{ spanXL: COLUMNS, spanL: COLUMNS, spanM: COLUMNS, spanS: COLUMNS },
      ...{ indentL: COLUMNS, indentM: COLUMNS, indentS: COLUMNS },
      ...{ visibleL: ON, visibleM: ON, visibleS: ON },
      ...{ linebreak: OFF, linebreakXL: OFF, linebreakL: OFF, linebreakM: OFF },
      // Former names.
      ...{ spanLarge: COLUMNS, spanMedium: COLUMNS, spanSmall: COLUMNS },
      ...{ indentLarge: COLUMNS, indentMedium: COLUMNS, indentSmall: COLUMNS },
      ...{ visibleOnLarge: ON, visibleOnMedium: ON, visibleOnSmall: ON },
    },
  },
  {
    init() {
      this._bLinebreakXLChanged = false;
    },

    setLinebreakXL<This>(this: This, linebreak?: boolean | null): This {
      const data = this as GridData;
      // Read before the flag is set, or no call would count as the first.
      const isFirst = !data._bLinebreakXLChanged;
      data._bLinebreakXLChanged = true;
      data.setProperty("linebreakXL", linebreak);
      // From now on XL no longer follows L, even if the value is the default.
      if (isFirst) data.invalidate();
      return this;
    },

    _getLinebreakXLChanged(): boolean {
      return this._bLinebreakXLChanged;
    },

    _setStylesInternal(classes?: string | null): void {
      this._sStylesInternal = classes || undefined;
    },

    // Spans from 1 to 12 count. With `spanL` at 0 or 13 and "L4 M6" as `span`, L gets 4. The
    // result is undefined if the text says nothing either, so that the renderer can go on to its
    // defaults.
    _getEffectiveSpan(size: Size): number | undefined {
      const span: number = this.getProperty(`span${size}`);
      return span > 0 && span < 13 ? span : sizeClasses.read(this.getSpan(), size);
    },

    _getEffectiveSpanXLarge(): number | undefined {
      return this._getEffectiveSpan("XL");
    },

    _getEffectiveSpanLarge(): number | undefined {
      return this._getEffectiveSpan("L");
    },

    _getEffectiveSpanMedium(): number | undefined {
      return this._getEffectiveSpan("M");
    },

    _getEffectiveSpanSmall(): number | undefined {
      return this._getEffectiveSpan("S");
    },
  },
);

// Joins names such as `spanLarge` to `spanL` and `visibleOnSmall` to `visibleS`; the first letter
// of the size is enough.
for (const [formerStem, stem] of Object.entries({ span: "span", indent: "indent", visibleOn: "visible" })) {
  for (const size of ["Large", "Medium", "Small"]) forward(formerStem + size, stem + size[0]);
}

/**
 * The value is kept only under the current name, so both names give the same answer:
 * `setSpanLarge(4)` logs a warning and stores 4 in `spanL`, where `_getEffectiveSpan` finds it.
 */
function forward(former: string, current: string): void {
  const suffix = former[0].toUpperCase() + former.slice(1);
  const warn = () => log.warning(`Deprecated property ${former} is used, please use ${current} instead.`);
  Object.assign(GridData.prototype, {
    [`get${suffix}`](this: GridData) {
      warn();
      return this.getProperty(current);
    },
    [`set${suffix}`](this: GridData, value: unknown) {
      warn();
      return this.setProperty(current, value);
    },
  });
}

declare global {
  interface VekTypes {
    "vek.ui.layout.GridData": GridData;
  }
}

export default GridData;
