/*
 * Turns loosely typed input into `tel:`, `sms:` and `mailto:` addresses and sends the browser
 * there. The trigger functions chain a normalizer to `redirect`, which checks the address, tells
 * the listeners and then navigates. The normalizers only return text, so they also serve without
 * navigating. Listeners hang on the one shared object, so they stay until they are detached with
 * the same handler and listener.
 */
import EventProvider, { type Handler } from "vek/ui/base/EventProvider";
import Device from "vek/ui/Device";
import encoder from "vek.util.encoder";
import log from "vek.util.log";

type Mail = [email?: unknown, subject?: unknown, body?: unknown, cc?: unknown, bcc?: unknown];

const textOf = (value: unknown) => (typeof value === "string" ? value : "");
/**
 * "+49 (621) 12-3" becomes "+49621123". A number that isn't a string counts as empty, which leaves
 * the bare scheme.
 */
const dialable = (number: unknown) => textOf(number).replace(/[^\d+*#]/g, "");

/** Builds and follows addresses that start a call, a text message or an e-mail. */
const URLHelper = Object.assign(new EventProvider(), {
  normalizeTel: (number?: unknown): string => `tel:${dialable(number)}`,

  normalizeSms: (number?: unknown): string => `sms:${dialable(number)}`,

  normalizeEmail(...[email, subject, body, cc, bcc]: Mail): string {
    const parameters = {
      subject: textOf(subject),
      body: textOf(body).replace(/\r\n|\r|\n/g, "\r\n"),
      bcc: textOf(bcc).trim(),
      cc: textOf(cc).trim(),
    };
    // Empty parameters drop out, and without any the question mark goes too. A blank becomes
    // "%20", since mail programs may show a "+" as it is.
    const query = Object.entries(parameters)
      .filter(([, value]) => value)
      .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
      .join("&");
    return `mailto:${encodeURIComponent(textOf(email).trim())}${query && `?${query}`}`;
  },

  /** An address that would run a script is refused. A new window can't reach back into this one. */
  redirect(url: string, newWindow?: boolean): void {
    if (!encoder.validateUrl(url)) {
      log.error("vek.m.URLHelper#redirect: Refused an address that is no link's");
      return;
    }
    // Listeners get the bare string, not an object, and hear of it before the window opens, so
    // also when that is then blocked.
    URLHelper.fireEvent("redirect", url as never);
    if (newWindow) {
      const opened = window.open(url, "_blank");
      // Asked for by "noopener", the browser wouldn't tell whether it has blocked the window.
      if (opened) opened.opener = null;
      if (opened) return;
      log.error(`vek.m.URLHelper#redirect: Could not open ${url}`);
      // Elsewhere a blocked window ends the matter, and this page stays.
      if (!Device.os.windows_phone && !(Device.browser.edge && Device.browser.mobile)) return;
      log.warning(
        "URL will be enforced to open in the same window as a fallback from a known Windows Phone system restriction. Check the documentation for more information.",
      );
    }
    location.href = url;
  },

  attachRedirect(handler: Handler, listener?: object): EventProvider {
    return URLHelper.attachEvent("redirect", handler, listener);
  },

  detachRedirect(handler: Handler, listener?: object): EventProvider {
    return URLHelper.detachEvent("redirect", handler, listener);
  },

  triggerTel: (number?: unknown): void => URLHelper.redirect(URLHelper.normalizeTel(number)),

  triggerSms: (number?: unknown): void => URLHelper.redirect(URLHelper.normalizeSms(number)),

  triggerEmail: (...mail: Mail): void => URLHelper.redirect(URLHelper.normalizeEmail(...mail)),

  toString: (): string => "vek.m.URLHelper",
});

export default URLHelper;
