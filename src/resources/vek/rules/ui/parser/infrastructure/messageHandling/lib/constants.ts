export default { lib: { SEVERITY_TYPE: { ERROR: "error", WARNING: "warn", INFO: "info" } as const } };
