import type { ChangeDefinition } from "./Change";
import LocalConnector from "./local/LocalConnector";

/** What kind of system keeps the changes. */
export interface SystemSettings {
  isProductiveSystem?: boolean;
  hasMergeErrorOccured?: boolean;
  /** Changes are published, not transported. */
  isKibEnabled?: boolean;
  /** Key users may add fields of their own to services. */
  isExtensibilityEnabled?: boolean;
}

export interface LoadedChanges {
  changes: { changes?: ChangeDefinition[]; settings?: SystemSettings };
  componentClassName: string;
}

export interface TransportChoice {
  transport?: string;
  packageName?: string;
}

export interface BusinessContexts {
  BusinessContexts: unknown[];
  ServiceName?: string;
  ServiceVersion?: string;
}

/** Where changes are kept. */
export interface Connector {
  /** May also give those of other components. */
  loadChanges(componentClassName: string): Promise<LoadedChanges>;
  create(definitions: ChangeDefinition | ChangeDefinition[]): Promise<void>;
  deleteChange(parameters: { sChangeName: string; sChangelist?: string }): Promise<unknown>;
  makeChangesTransportable(parameters: { transportId: string; changeIds: string[] }): Promise<void>;
  /** For systems with transports. Gives nothing if the user cancels. */
  chooseTransport?(componentClassName: string): Promise<TransportChoice | undefined>;
  /** For systems whose services can be extended. */
  getBusinessContexts?(serviceUrl: string, entityType?: string): Promise<BusinessContexts>;
}

let current: Connector | undefined;

export default {
  get: (): Connector => current ?? LocalConnector,

  /** Call it before the app starts. Without a connector, changes are kept in the browser. */
  set(connector?: Connector): void {
    current = connector;
  },
};
