import log from "vek.util.log";
import Configuration from "../Configuration";

const LINK_PREFIX = "vek-ui-theme-";
const WITHOUT_THEME = ["vek.ui.legacy", "vek.ui.classic"];

const configuration = Configuration.current;
/** The folders of themes that lie apart from the libraries: by theme, or by theme, a blank and library. */
const roots = new Map<string, string>();

/** The libraries' style sheets, and the switch between themes. */
const themes = {
  /** Enters the configured theme roots and marks the page with the theme. */
  _setupThemes(): void {
    const theme = configuration.getTheme();
    if (configuration.themeRoot) configuration.themeroots[theme] = configuration.themeRoot;
    for (const [name, root] of Object.entries(configuration.themeroots)) {
      for (const [library, url] of Object.entries(typeof root === "string" ? { "": root } : root)) {
        if (library) themes.setThemeRoot(name, [library], url);
        else themes.setThemeRoot(name, url);
      }
    }
    document.documentElement.classList.add(`vekUiTheme-${theme}`);
    log.info(`Declared theme ${theme}`, null, "vek.ui.core.Core");
  },

  /** Says under which folder a theme's files lie, laid out like the resources: for all libraries or for some. */
  setThemeRoot(theme: string, ...where: [url: string] | [libraries: string[], url: string]): void {
    const [keys, url] =
      where.length === 2 ? [where[0].map((name) => `${theme} ${name}`), where[1]] : [[theme], where[0]];
    for (const key of keys) roots.set(key, url.replace(/\/?$/, "/"));
  },

  /** Tells the loader of a theme root, so that `vek.ui.resource` finds the theme's images too. */
  _ensureThemeRoot(library: string, theme: string): void {
    const root = roots.get(`${theme} ${library}`) ?? roots.get(theme);
    const folder = `${library.replaceAll(".", "/")}/themes/${theme}`;
    if (root) vek.util.registerResourcePath(folder, root + folder);
  },

  /** Ends in "/". */
  _getThemePath(library: string, theme: string): string {
    themes._ensureThemeRoot(library, theme);
    return vek.util.getResourcePath(`${library.replaceAll(".", "/")}/themes/${theme}`, "/");
  },

  /** The address of a library's style sheet. "library:file" names a file other than library.css. */
  sheetOf(name: string, variant?: string | null): string {
    const [library, ownFile] = name.split(":");
    const file = ownFile ? ownFile + (variant ?? "") : `library${variant ?? ""}${directionSuffix()}`;
    return `${themes._getThemePath(library, configuration.getTheme())}${file}.css`;
  },

  /** Adds or replaces a library's style sheet. */
  includeLibraryTheme(name: string, variant?: string | null, query?: string): void {
    if (WITHOUT_THEME.includes(name)) return;
    const url = themes.sheetOf(name, variant) + (query ?? "");
    log.info(`Including ${url} -  vek.ui.core.Core.includeLibraryTheme()`);
    vek.util.includeStyleSheet(url, LINK_PREFIX + name + (variant ? `-[${variant}]` : ""));
  },

  /** Points all theme links to a theme, in the current writing direction. */
  _updateThemeUrls(theme: string): void {
    for (const link of document.querySelectorAll<HTMLLinkElement>(`link[id^="${LINK_PREFIX}"]`)) {
      if (link.hasAttribute("data-vek-ui-css-count")) {
        link.remove();
        continue;
      }
      const [, name, variant = ""] = /^(.+?)(?:-\[(.*)\])?$/.exec(link.id.slice(LINK_PREFIX.length)) ?? [];
      const [, file, query] = /([^/?#]*)([?#].*|)$/.exec(link.href) ?? [];
      const base = `library${variant}`;
      const newFile = [`${base}.css`, `${base}-RTL.css`].includes(file) ? `${base}${directionSuffix()}.css` : file;
      const url = themes._getThemePath(name.split(":")[0], theme) + newFile + query;
      if (new URL(url, document.baseURI).href === link.href) continue;
      link.removeAttribute("data-vek-ui-ready");
      link.href = url;
    }
  },

  /** @returns Whether the theme is another one now. */
  _switchTheme(given: string, root?: string): boolean {
    const theme = configuration._normalizeTheme(given, root);
    if (root) themes.setThemeRoot(theme, root);
    const old = configuration.getTheme();
    if (!theme || theme === old) return false;
    document.documentElement.classList.add(`vekUiTheme-${theme}`);
    document.documentElement.classList.remove(`vekUiTheme-${old}`);
    themes._updateThemeUrls(theme);
    configuration._setTheme(theme);
    return true;
  },
};

const directionSuffix = () => (configuration.getRTL() ? "-RTL" : "");

// At once, because the core library includes its style sheet before the Core boots.
themes._setupThemes();

export default themes;
