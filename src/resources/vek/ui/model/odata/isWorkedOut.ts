/** What the service reckons from other values, such as an order's total or the time of its last change. */
const RECKONED = /^Edm\.(S?Byte|Int\d+|Decimal|Double|Single|Date|DateTime|DateTimeOffset|Time|TimeOfDay|Duration)$/;

/**
 * Whether a property's new value says nothing of another user. Texts that no user enters, such as a status, are changed by
 * other users' actions. They count if they are on show.
 * @param isClosed No user can enter it.
 */
const isWorkedOut = (type: string | undefined, isClosed: boolean, isShown: () => boolean): boolean =>
  isClosed && (RECKONED.test(type ?? "") || !isShown());

export default isWorkedOut;
