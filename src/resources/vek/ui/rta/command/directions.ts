/** The change that does what a command is for, and the one that takes it back. */
export default { FORWARD: true, BACKWARD: false };
