import script from "vek.util.script";
import type { Value } from "../types";
import type { Seen } from "./sync/types";

interface Member {
  path: string;
  value: Value;
  type?: string;
  /** No user can enter it. */
  isComputed: boolean;
}

/** What the service reckons from other values, such as an order's total or the time of its last change. */
const RECKONED = /^Edm\.(S?Byte|Int\d+|Decimal|Double|Single|Date|DateTime|DateTimeOffset|Time|TimeOfDay|Duration)$/;

/**
 * The values by which a user decides upon a record, such as to approve it. What the service works out says nothing of another
 * user; texts that no user enters, such as a status, are changed by other users' actions, and count if they are on show.
 */
export default function seenAmong(members: Member[], key: string, isShown: (path: string) => boolean): Seen[] {
  const marksNone = !members.some(({ isComputed }) => isComputed);
  const isWorkedOut = ({ path, type }: Member) => RECKONED.test(type ?? "") || !isShown(path);
  return members.flatMap((member) => {
    const { isComputed, path, value } = member;
    if (isComputed && isWorkedOut(member)) return [];
    // Who marks nothing may reckon any number.
    const isReckoned = isComputed || (marksNone && isWorkedOut(member));
    return { key, path, value: script.deepCopy(value), isReckoned };
  });
}
