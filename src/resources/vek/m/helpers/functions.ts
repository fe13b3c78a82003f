import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import Locale from "vek/ui/core/Locale";
import type LocaleData from "vek/ui/core/LocaleData";
import Device from "vek/ui/Device";

type Scrolling = ManagedObject & { getScrollDelegate?(): ScrollEnablement | undefined };

let locale: Locale | undefined;
let localeData: LocaleData | undefined;

/** The functions that hang directly under `vek.m`. */
const functions = {
  getInvalidDate: (): null => null,

  isDate: (value: unknown): value is Date => value instanceof Date && !Number.isNaN(value.getTime()),

  /** The format locale as it was at the first call. */
  getLocale(): Locale {
    locale ??= new Locale(Configuration.current.getFormatSettings().getFormatLocale().toString());
    return locale;
  },

  getLocaleData(): LocaleData {
    if (!localeData) {
      vek.ui.requireSync("vek/ui/model/type/Date");
      localeData = (vek.ui.requireSync("vek/ui/core/LocaleData") as typeof LocaleData).getInstance(
        functions.getLocale(),
      );
    }
    return localeData;
  },

  /** The scroll delegate of the nearest ancestor that scrolls. */
  getScrollDelegate(control: unknown): ScrollEnablement | undefined {
    let parent: Scrolling | null = control instanceof Control ? control.getParent() : null;
    while (parent && !parent.getScrollDelegate) parent = parent.getParent();
    return parent?.getScrollDelegate?.();
  },

  /** All scrolling is the browser's own, so there is never an emulated scroller to find. */
  getIScroll: (_control?: unknown): undefined => undefined,

  closeKeyboard(): void {
    const focused = document.activeElement as HTMLElement | null;
    if (!Device.system.desktop && focused?.matches("input, textarea")) focused.blur();
  },
};

export default functions;
