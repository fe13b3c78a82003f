// A second overview, over a service that differs from the first in what services often differ in.
vek.ui.define(["vek/ovp/app/Component"], (OverviewPage) =>
  OverviewPage.extend("launchpad.apps.overview.trade.Component", { metadata: { manifest: "json" } }),
);
