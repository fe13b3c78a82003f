/** Where a list binding sorts and filters. */
const OperationMode = { Server: "Server", Client: "Client", Auto: "Auto" } as const;
type OperationMode = keyof typeof OperationMode;

export default OperationMode;
