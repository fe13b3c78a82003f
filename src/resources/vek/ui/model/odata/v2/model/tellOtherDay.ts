import log from "vek.util.log";
import type { Value } from "../../../types";
import holdsDays from "../../holdsDays";
import type { Property } from "../../metadata/schema";

const FAULT =
  "The service gets another day than the one that was chosen. The binding lacks its type, vek.ui.model.odata.type.DateTime with the constraint displayFormat 'Date'";

const isMidnight = (date: Value) => date instanceof Date && date.getTime() % 86_400_000 === 0;

/** Services have a day as its midnight in UTC. Without a type, it comes as that of where the user is. */
export default function tellOtherDay(date: Date, former: Value, path: string, property?: Property): void {
  const isLocalMidnight = !(date.getHours() || date.getMinutes());
  const isDay = holdsDays(property) || (property?.type === "Edm.DateTime" && (isMidnight(former) || isLocalMidnight));
  if (isDay && !isMidnight(date)) log.warning(FAULT, path);
}
