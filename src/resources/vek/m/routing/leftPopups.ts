import addressHash from "vek/ui/core/routing/addressHash";
import InstanceManager from "../InstanceManager";

/** What was open when the present navigation began; undefined once its page has come. */
let left: { close(): unknown }[] | undefined;

const openPopups = () => [...InstanceManager.getOpenPopovers(), ...InstanceManager.getOpenDialogs()];

/** The dialogs and popovers of the page that a navigation leaves. */
const leftPopups = {
  /** An app that only leads its user on, as to its first page, doesn't begin anew. */
  note(): void {
    left ??= openPopups();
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
