// The year's revenue against the plan. The service adds it up; the user picks what by, and narrows it down.
vek.ui.define(
  ["vek/chart/Chart", "vek/chart/library", "vek/m/library", "vek/ui/core/Item", "vek/ui/core/UIComponent"],
  (Chart, { api }, _library, Item, UIComponent) => {
    const {
      ActionSheet,
      Breadcrumbs,
      Button,
      FlexItemData,
      Link,
      Page,
      Select,
      Toolbar,
      ToolbarLayoutData,
      ToolbarSpacer,
      VBox,
    } = vek.m;

    const TYPES = ["column", "bar", "line", "combination", "bullet", "donut", "scatter"];
    const DIMENSIONS = [
      { name: "Region", label: "Region" },
      { name: "Country", label: "Country", textProperty: "CountryName" },
      { name: "Category", label: "Product category" },
      { name: "Quarter", label: "Quarter" },
      { name: "Customer", label: "Customer", textProperty: "CustomerName" },
    ];

    return UIComponent.extend("launchpad.apps.revenue.Component", {
      metadata: { manifest: "json" },

      createContent() {
        /** One for each level of the chart: the dimension that it added, and what was selected on the way to it. */
        this.levels = [{ dimension: DIMENSIONS[0] }];
        this.chart = new Chart({
          height: "100%",
          chartType: TYPES[0],
          enablePagination: true,
          selectionBehavior: "CATEGORY",
          data: { path: "/Sales" },
          dimensions: [...DIMENSIONS, { name: "Currency" }],
          measures: [
            { name: "Revenue", label: "Revenue", unitBinding: "Currency" },
            { name: "Plan", label: "Plan", unitBinding: "Currency", role: "axis2" },
          ],
          visibleDimensions: ["Region"],
          visibleMeasures: ["Revenue", "Plan"],
          layoutData: new FlexItemData({ growFactor: 1, minHeight: "0" }),
          selectData: (event) => this.noteSelection(event.getParameter("data"), 1),
          deselectData: (event) => this.noteSelection(event.getParameter("data"), -1),
        });
        this.selected = new Map();

        const names = api.getChartTypes();
        this.types = new Select({
          tooltip: "Type of chart",
          layoutData: new ToolbarLayoutData({ shrinkable: true }),
          items: TYPES.map((key) => new Item({ key, text: names[key] })),
          change: () => this.chart.setSelectedCategories([]).setChartType(this.types.getSelectedKey()),
        });
        this.menu = new ActionSheet({
          title: "Drill down by",
          placement: "Bottom",
          buttons: DIMENSIONS.map((one) => new Button({ text: one.label, press: () => this.drillDown(one) })),
        });
        this.down = new Button({ text: "Drill down", type: "Emphasized", press: () => this.menu.openBy(this.down) });
        this.down.addDependent(this.menu);
        this.up = new Button({
          icon: "vek-icon://arrow-up",
          tooltip: "Drill up",
          press: () => this.drillUp(this.levels.length - 2),
        });
        this.path = new Breadcrumbs().addStyleClass("vekUiTinyMarginBottom");
        this.showLevel();

        const body = new VBox({ height: "calc(100% - 2rem)", renderType: "Bare", items: [this.path, this.chart] });
        return new Page({
          showHeader: false,
          backgroundDesign: "List",
          enableScrolling: false,
          subHeader: new Toolbar({ content: [this.types, new ToolbarSpacer(), this.up, this.down] }),
          content: [body.addStyleClass("vekUiSmallMargin")],
        });
      },

      /** Counts the selected points by their value of the level's dimension. Those of a level that has been left lack it. */
      noteSelection(points, step) {
        const { name, textProperty = name } = this.levels.at(-1).dimension;
        for (const { data } of points.filter((point) => name in point.data)) {
          const row = this.chart.getBinding("data").getContextByIndex(data._context_row_number);
          const { count, text } = this.selected.get(data[name]) ?? { count: 0, text: row?.getProperty(textProperty) };
          if (count + step > 0) this.selected.set(data[name], { count: count + step, text });
          else this.selected.delete(data[name]);
        }
      },

      /** What is selected, in a few words. */
      describeSelection() {
        const [one] = this.selected.values();
        return this.selected.size > 1 ? `${this.selected.size} selected` : one?.text;
      },

      drillDown(dimension) {
        this.levels.push({ dimension, within: this.describeSelection() });
        this.chart.drillDown(dimension.name);
        this.showLevel();
      },

      drillUp(index) {
        this.levels.length = index + 1;
        this.chart.drillUp(index);
        this.showLevel();
      },

      showLevel() {
        this.selected.clear();
        const titles = this.levels.map(({ dimension }, index) => {
          // Each level shows a part of the one above it.
          const parts = this.levels.slice(0, index + 1).flatMap(({ within }) => within || []);
          return `${parts.length ? `${parts.join(", ")} by` : "By"} ${dimension.label.toLowerCase()}`;
        });
        this.path.setCurrentLocationText(titles.pop()).destroyLinks();
        for (const [index, title] of titles.entries()) {
          this.path.addLink(new Link({ press: () => this.drillUp(index) }).setText(title));
        }
        this.up.setEnabled(titles.length > 0);

        const open = DIMENSIONS.filter((one) => !this.levels.some(({ dimension }) => dimension === one));
        this.down.setEnabled(open.length > 0);
        for (const [index, button] of this.menu.getButtons().entries())
          button.setVisible(open.includes(DIMENSIONS[index]));

        // A drill from a donut leaves the plan behind, which some types cannot do without.
        const available = this.chart.getAvailableChartTypes().available.map(({ chart }) => chart);
        for (const item of this.types.getItems()) item.setEnabled(available.includes(item.getKey()));
      },
    });
  },
);
