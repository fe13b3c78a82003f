import type Text from "vek/m/Text";
import getText from "../../getText";
import type CardMessage from "../../ui/CardMessage";
import extendCard from "../generic/extendCard";
import State from "./State";

const BUSY_AFTER = 6000;
const GIVE_UP_AFTER = 9000;

export default extendCard({
  _bHasStarted: false,

  /** The wait counts from the first drawing. */
  onBeforeRendering(): void {
    if (this._bHasStarted) return;
    this._bHasStarted = true;
    const { lifetime } = this.getView().addStyleClass("vekOvpLoadingCard");
    if (this._getProperties().state === State.ERROR) {
      this._giveUp();
      return;
    }
    this.byId<CardMessage>("ovpCardMessage")?.setKind("Loading");
    lifetime.start("busy", BUSY_AFTER, () => this.byId<Text>("ovpLoadingFooter")?.setBusy(true));
    lifetime.start("giveUp", GIVE_UP_AFTER, () => this._giveUp());
  },

  _giveUp(): void {
    this.byId<Text>("ovpLoadingFooter")?.setBusy(false).setText(getText("cannotLoadCard"));
    const hint = this._getCardData().mainComponent?.isWaitingForFilter?.() ? getText("waitingCard_hint") : "";
    this.byId<CardMessage>("ovpCardMessage")?.setKind("Error").setHint(hint);
  },
});
