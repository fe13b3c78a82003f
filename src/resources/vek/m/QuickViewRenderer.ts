/** A quick view shows itself only through its popup. */
export default { render(): void {} };
