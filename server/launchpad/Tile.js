vek.ui.define(["vek/ui/core/Control"], (Control) =>
  Control.extend("launchpad.Tile", {
    metadata: {
      properties: {
        title: "string",
        icon: "vek.ui.core.URI",
        /** One of the theme's category colours. */
        category: { type: "int", defaultValue: 1 },
        figure: "string",
        caption: "string",
        /** From 0 to 1; draws a ring. */
        share: { type: "float", defaultValue: -1 },
      },
      events: { press: {} },
    },

    onclick() {
      this.firePress();
    },

    renderer(output, tile) {
      const style = { "--tileColor": `var(--vekCategory${tile.getCategory()})` };
      output.open("button", { root: tile, type: "button", class: "sampleTile", style });
      output.writeIcon(tile.getIcon(), ["sampleTileIcon"], { "aria-hidden": true, title: null });
      output.element("span", { class: "sampleTileTitle" }, tile.getTitle());
      output.element("span", { class: "sampleTileFigure" }, tile.getFigure());
      output.element("span", { class: "sampleTileCaption" }, tile.getCaption());
      if (tile.getShare() >= 0) {
        output.element("span", { class: "sampleTileRing", style: { "--share": `${tile.getShare() * 100}%` } }, "");
      }
      output.close("button");
    },
  }),
);
