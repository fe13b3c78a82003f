import addressHash from "vek/ui/core/routing/addressHash";
import Dialog from "../Dialog";
import InstanceManager from "../InstanceManager";

/** What was open when the present navigation began; undefined once its page has come. */
let left: { close(): unknown }[] | undefined;

const openPopups = () => [...InstanceManager.getOpenPopovers(), ...InstanceManager.getOpenDialogs()];

/** A message that asks for nothing is for the user to close: it may tell why the app leaves the page. */
const isNotice = (popup: object) =>
  popup instanceof Dialog && popup.getType() === "Message" && popup._getFooterButtons().length === 1;

/** The dialogs and popovers of the page that a navigation leaves. */
const leftPopups = {
  /** An app that only leads its user on, as to its first page, doesn't begin anew. */
  note(): void {
    left ??= openPopups().filter((popup) => !isNotice(popup));
  },

  /** What has opened since, such as a message, is for the user to close. */
  close(): void {
    const popups = left ?? [];
    left = undefined;
    for (const popup of openPopups()) if (popups.includes(popup)) popup.close();
  },
};

addressHash.onChange = (isReplaced) => {
  if (!isReplaced) left = undefined;
  leftPopups.note();
};

export default leftPopups;
