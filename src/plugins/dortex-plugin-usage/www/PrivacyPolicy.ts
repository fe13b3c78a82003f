export default class PrivacyPolicy {
  id: string;
  label: string;
  url: string;
  /** Any text that differs between revisions. */
  lastUpdated: string;

  constructor(id: string, label: string, url: string, lastUpdated: string) {
    this.id = id;
    this.label = label;
    this.url = url;
    this.lastUpdated = lastUpdated;
  }

  static clone({ id, label, url, lastUpdated }: PrivacyPolicy): PrivacyPolicy {
    return new PrivacyPolicy(id, label, url, lastUpdated);
  }
}
