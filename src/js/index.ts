// The launchpad's page loads the plugins too; this mark tells the client which of the two it runs in.
document.addEventListener("deviceready", () => {
  if (!vek.NuvraClient) return;
  vek.NuvraClient.loadByIndexPage = true;
  vek.logon.Utils.logPerformanceMessage("The start page is ready");
});
