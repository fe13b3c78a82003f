/** The platform's own busy indicator. */
const online = {
  showBusyIndicator(): void {
    container.exec(null, null, "Online", "showBusyIndicator", []);
  },

  hideBusyIndicator(): void {
    container.exec(null, null, "Online", "hideBusyIndicator", []);
  },
};

declare global {
  interface Vek {
    Online: typeof online;
  }
}

vek.Online = online;

export default online;
