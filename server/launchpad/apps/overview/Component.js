// An overview page needs no code of its own: its manifest names the service, the filter and the cards.
vek.ui.define(["vek/ovp/app/Component"], (OverviewPage) =>
  OverviewPage.extend("launchpad.apps.overview.Component", { metadata: { manifest: "json" } }),
);
