/**
 * Whether a control can tell that what it shows was refused. One that can't, such as a switch, has to show what its record
 * holds. What is no control shows nothing by itself.
 */
const canBeMarked = (object: object): boolean => "setValueState" in object || !("placeAt" in object);

export default canBeMarked;
