/** The states of a WebSocket. */
export default { CONNECTING: 0, OPEN: 1, CLOSING: 2, CLOSED: 3 } as const;
