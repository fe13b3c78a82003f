import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";
import script from "vek.util.script";

/** What the check needs of the Core. */
export interface ThemedCore {
  getConfiguration(): { getTheme(): string };
  getLoadedLibraries(): object;
  _getThemePath(library: string, theme: string): string;
  fireThemeChanged(parameters: { theme: string }): unknown;
}

interface ThemeCheck extends Declared<typeof ThemeCheckClass> {
  _oCore: ThemedCore;
  _iCount: number;
  _customCSSAdded: boolean;
  /** The theme for which it is settled whether it has a custom style sheet. */
  _themeCheckedForCustom: string | null;
  _sThemeCheckId?: number;
}

const MAX_CYCLES = 150;
const CUSTOM_SELECTOR = /\.vekUiThemeDesignerCustomCss/i;
const CUSTOM_ID = "vek-ui-core-customcss";

const delayAfter = (cycle: number) => (cycle <= 100 ? 2 : cycle <= 110 ? 500 : 1000);

/** Waits until the style sheets of all libraries are applied, then has the Core fire ThemeChanged. */
const ThemeCheckClass = defineClass("vek.ui.core.ThemeCheck").extends(
  BaseObject,
  {},
  {
    _CUSTOMCSSCHECK: CUSTOM_SELECTOR,
    _CUSTOMID: CUSTOM_ID,

    constructor: function (this: ThemeCheck, core: ThemedCore) {
      BaseObject.call(this);
      this._oCore = core;
      this._iCount = 0;
      this._customCSSAdded = false;
      this._themeCheckedForCustom = null;
    },

    getInterface(): ThemeCheck {
      return this;
    },

    /** Starts a new check. With `onlyOnInitFail`, a theme that is applied already fires nothing. */
    fireThemeChangedEvent(onlyOnInitFail = false): void {
      // Those who wait for a check that is cut short still get their event.
      const isAwaited = this._sThemeCheckId !== undefined;
      script.clearDelayedCall(this._sThemeCheckId);
      this._iCount = 0;
      ThemeCheck.themeLoaded = false;
      this._runCycle(!onlyOnInitFail || isAwaited);
    },

    _runCycle(isAnnounced: boolean): void {
      this._sThemeCheckId = undefined;
      const hasGivenUp = ++this._iCount > MAX_CYCLES;
      if (!this._isApplied() && !hasGivenUp) {
        this._sThemeCheckId = script.delayedCall(delayAfter(this._iCount), this, "_runCycle", [true]);
        return;
      }
      ThemeCheck.themeLoaded = true;
      if (isAnnounced) this._oCore.fireThemeChanged({ theme: this._oCore.getConfiguration().getTheme() });
      if (hasGivenUp) log.warning("ThemeCheck: max. check cycles reached.");
    },

    _isApplied(): boolean {
      const theme = this._oCore.getConfiguration().getTheme();
      const libraries = Object.keys(this._oCore.getLoadedLibraries());
      const areLoaded = libraries.every((library) => checkStyle(`vek-ui-theme-${library}`, true));
      if (areLoaded && this._themeCheckedForCustom !== theme) this._updateCustomCss(theme, libraries);
      const isApplied = areLoaded && checkStyle(CUSTOM_ID);
      if (!isApplied) log.debug("ThemeCheck: Theme not yet applied.");
      return isApplied;
    },

    _updateCustomCss(theme: string, libraries: string[]): void {
      this._themeCheckedForCustom = theme;
      this._customCSSAdded = libraries.some(asksForCustomCss);
      const old = document.getElementById(CUSTOM_ID);
      if (this._customCSSAdded) {
        vek.util.includeStyleSheet(`${this._oCore._getThemePath("vek.ui.core", theme)}custom.css`, CUSTOM_ID);
        log.warning("ThemeCheck delivered custom CSS needs to be loaded, Theme not yet applied");
      } else if (old) {
        old.remove();
        log.debug("Custom CSS removed");
      }
    },
  },
);

/** Whether a style sheet is applied or has failed to load; a missing one counts too. */
function checkStyle(linkOrId: string | HTMLElement, isLogged = false): boolean {
  const link = (typeof linkOrId === "string" ? document.getElementById(linkOrId) : linkOrId) as HTMLLinkElement | null;
  const isApplied = !link || (link.sheet?.href === link.href && rulesOf(link).length > 0) || Boolean(link.textContent);
  const isFinished = /^(true|false)$/.test(link?.getAttribute("data-vek-ui-ready") ?? "");
  if (isLogged) {
    log.debug(`ThemeCheck: Check styles '${link?.id ?? linkOrId}': ${isApplied}/${isFinished}/${Boolean(link)}`);
  }
  return isApplied || isFinished;
}

/** None for a sheet of another origin, which can't be read. */
function rulesOf(link: HTMLLinkElement): ArrayLike<CSSRule> {
  try {
    return link.sheet?.cssRules ?? [];
  } catch {
    return [];
  }
}

/** A style sheet asks by the content "true" after its own link, or by a mark among its first two rules. */
function asksForCustomCss(library: string): boolean {
  const link = document.getElementById(`vek-ui-theme-${library}`) as HTMLLinkElement | null;
  if (!link) return false;
  const content = getComputedStyle(link, "::after").content || contentOfMarkedRoot();
  if (content && content !== "none") return /^(["']?)true\1$/.test(content);
  const rules = rulesOf(link);
  if (rules.length === 0) log.warning(`Custom check: Failed retrieving a CSS rule from stylesheet ${library}`);
  return [rules[0], rules[1]].some((rule) => CUSTOM_SELECTOR.test((rule as CSSStyleRule)?.selectorText ?? ""));
}

/** Safari computes no style for what follows a link. */
function contentOfMarkedRoot(): string {
  const root = document.documentElement;
  root.classList.add("vekUiThemeDesignerCustomCss");
  const { content } = getComputedStyle(root, "::after");
  root.classList.remove("vekUiThemeDesignerCustomCss");
  return content;
}

const ThemeCheck = Object.assign(ThemeCheckClass, { themeLoaded: false, checkStyle });

declare global {
  interface VekTypes {
    "vek.ui.core.ThemeCheck": ThemeCheck;
  }
}

export default ThemeCheck;
