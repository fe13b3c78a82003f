// In a file of its own, so that the page also opens where a policy forbids scripts in pages.
{
  const isDemo = "demo" in document.currentScript.dataset;
  vek.ui.require(["launchpad/start"], (start) => start({ isDemo }));
}
