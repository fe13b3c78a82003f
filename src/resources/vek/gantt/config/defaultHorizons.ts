import Format from "../misc/Format";
import TimeHorizon from "./TimeHorizon";

function aroundToday(months: number): TimeHorizon {
  const today = new Date();
  const moved = (by: number) =>
    Format.dateToKetraTimestamp(
      new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + by, today.getUTCDate())),
    );
  return new TimeHorizon({ startTime: moved(-months), endTime: moved(months) });
}

export default { DEFAULT_PLAN_HORIZON: aroundToday(12), DEFAULT_INIT_HORIZON: aroundToday(1) };
