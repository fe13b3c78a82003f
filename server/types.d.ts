// The server's own classes, under the names by which its comments give them to the type checker.
type Accounts = import("./company/Accounts.js").Accounts;
type Exchange = import("./Exchange.js").Exchange;
type PushService = import("./company/PushService.js").PushService;
