import type { ScreenData, ScreenEvents } from "../../../dortex-plugin-logon/www/common/modules/screens/types";
import { client, text } from "../client";
import { formerUser } from "./lockedPage";

/** What ends the page, unless its own user does it. */
const DEEDS = ["onsubmit", "onforgot", "onnewuser"] as const;

/** Only the user who has left the page can save what is in it. Whoever comes next is asked before it is lost. */
export function guardOthersWork(events: ScreenEvents): void {
  let mayBeLost = false;
  for (const deed of DEEDS) {
    const act = events[deed];
    if (!act) continue;
    events[deed] = (data: ScreenData) => {
      const owner = formerUser();
      const isOwner = deed !== "onnewuser" && data.currentSelectedUser?.deviceUserId === owner?.deviceUserId;
      if (!owner || isOwner || mayBeLost || !hasUnsavedWork()) return act(data);
      ask(owner.displayName ?? "", () => {
        mayBeLost = true;
        act(data);
      });
    };
  }
}

/** The page's apps answer as they do when it is about to go. Some only hand the browser a text, which no other event takes. */
function hasUnsavedWork(): boolean {
  const event = document.createEvent("BeforeUnloadEvent");
  event.initEvent("beforeunload", false, true);
  return !dispatchEvent(event) || Boolean(event.returnValue);
}

function ask(owner: string, goOn: () => void): void {
  const message = text("others_work").replace("{0}", () => owner);
  // A notification of nothing lets the user go on at the screen.
  const answered = (button: number) => (button === 2 ? goOn() : client.context.operation.logonView.showNotification());
  const buttons = [text("request_failed_timeout_cancel"), text("continue")];
  container.curtain.inFront(() => container.dialogs.confirm(message, answered, text("others_work_title"), buttons));
}
