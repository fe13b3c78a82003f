/** Whether requests travel alone or by group. The model itself goes by its `useBatch` parameter. */
const BatchMode = { None: "None", Group: "Group" } as const;
type BatchMode = keyof typeof BatchMode;

export default BatchMode;
