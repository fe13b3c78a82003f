/** Both browser events and those that controls get. */
type Stroke = Partial<Pick<KeyboardEvent, "isComposing" | "keyCode">>;

/** What browsers tell of a key that an input method has taken. */
const TAKEN = 229;

/**
 * Whether the key is meant for the word that is being composed, such as the Enter that confirms it. On a Mac it has its
 * usual name, and Safari tells of it only after the composition's end.
 */
export default ({ isComposing, keyCode }: Stroke): boolean => isComposing || keyCode === TAKEN;
