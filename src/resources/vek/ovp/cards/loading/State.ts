export default { ERROR: "Error", LOADING: "Loading" } as const;
