// The same cards on a grid. Its manifest is laid over the overview's.
vek.ui.define(["../Component"], (Overview) =>
  Overview.extend("launchpad.apps.overview.dashboard.Component", { metadata: { manifest: "json" } }),
);
