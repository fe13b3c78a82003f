import type DesignTime from "vek/ui/dt/DesignTime";
import type Lifetime from "vek/ui/util/Lifetime";

/** Runs once the overlays have caught up with a change of the app. A later call with that lifetime takes its place. */
export default function whenDrawn(designTime: DesignTime | null, owner: Lifetime, run: () => void): void {
  const waiting = owner.renew("drawn");
  const look = () => {
    vek.ui.getCore().applyChanges();
    if (designTime?._iPending) designTime.attachEventOnce("synced", () => waiting.start("look", 0, look));
    else if (!designTime?.bIsDestroyed) run();
  };
  waiting.start("look", 0, look);
}
