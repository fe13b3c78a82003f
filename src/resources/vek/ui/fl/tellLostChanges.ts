/*
 * Shows a message toast for eight seconds; `applyAtStart` requires it only once loading has
 * failed.
 */
import MessageToast from "vek/m/MessageToast";
import getText from "./getText";

export default (): void => MessageToast.show(getText("MSG_CHANGES_NOT_LOADED"), { duration: 8000 });
