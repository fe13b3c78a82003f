import i18n from "../../dortex-plugin-i18n/www/i18n";
import MessageBundle from "../../dortex-plugin-i18n/www/MessageBundle";
import type { StartContext } from "./configuration/appConfig";

/** What the client knows in this page. */
export const client = {
  bundle: new MessageBundle({}),
  /** Replaced at every start. */
  context: { operation: {}, appConfig: {}, korvConfig: {} } as StartContext,
  /** Set while a deep link or a credential is on its way, which the launchpad must not overtake. */
  skipGotoNuvraUrl: false,
  /** Acts when the next start will find the configuration, if there is a vault that belongs to it. */
  whenStored: (act: () => void): void => act(),
};

export function loadTranslations(loaded: () => void): void {
  i18n.load({ path: "plugins/dortex-plugin-nuvraclient/www" }, (bundle) => {
    client.bundle = bundle;
    Object.assign(container.labels, {
      home: text("home"),
      refresh: text("refresh"),
      toolbar: text("toolbar"),
      ok: text("ok"),
      noCamera: text("camera_access_restricted_title"),
      unreachable: text("connectivity_check_failed"),
      tryAgain: text("try_again"),
      loading: text("loading"),
      notSaved: text("setting_not_saved"),
    });
    loaded();
  });
}

export const text = (key: string, defaultText?: string): string => client.bundle.get(key, defaultText);

/** Shows an alert whose texts are given by key. */
export function tell(messageKey: string, titleKey: string, dismissed?: () => void): void {
  container.dialogs.alert(text(messageKey), dismissed, text(titleKey), text("ok"));
}
