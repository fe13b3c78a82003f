/** Whether an update carries the changed members or the whole entity. */
const UpdateMethod = { Merge: "MERGE", Put: "PUT" } as const;
type UpdateMethod = (typeof UpdateMethod)[keyof typeof UpdateMethod];

export default UpdateMethod;
