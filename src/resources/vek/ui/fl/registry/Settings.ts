import connection, { type SystemSettings } from "../connection";

/** What kind of system keeps a component's changes. */
export default class Settings {
  static async getInstance(componentClassName: string): Promise<Settings> {
    const { settings } = (await connection.get().loadChanges(componentClassName)).changes;
    if (!settings) throw new Error(`There are no flexibility settings for ${componentClassName}`);
    return new Settings(settings);
  }

  constructor(private readonly settings: SystemSettings) {}

  isProductiveSystem(): boolean {
    return Boolean(this.settings.isProductiveSystem);
  }

  hasMergeErrorOccured(): boolean {
    return Boolean(this.settings.hasMergeErrorOccured);
  }

  isKibEnabled(): boolean {
    return Boolean(this.settings.isKibEnabled);
  }

  isExtensibilityEnabled(): boolean {
    return Boolean(this.settings.isExtensibilityEnabled);
  }

  /** Whether changes may be handed on from this system, by publishing or by a transport. */
  allowsTransports(): boolean {
    return !this.isProductiveSystem() && !this.hasMergeErrorOccured();
  }
}
