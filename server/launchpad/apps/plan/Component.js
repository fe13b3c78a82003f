// A workshop's plan: which machine works on which order when. A job is moved by dragging it.
vek.ui.define(["vek/ui/core/UIComponent", "./Moves"], (UIComponent, Moves) => {
  const DAY = 86_400_000;

  const days = new Intl.DateTimeFormat("en", { dateStyle: "medium", timeZone: "UTC" });
  const january = (day) => new Date(Date.UTC(2027, 0, day));
  const PLAN = { startTime: january(-6), endTime: january(45) };

  function createShapes() {
    /** A job's name ends with its bar. */
    vek.gantt.shape.Text.extend("launchpad.apps.plan.JobLabel", {
      getTruncateWidth(job) {
        const xOf = (time) => this.mChartInstance.getAxisTime().timeToView(time);
        return Math.max(Math.abs(xOf(job.endTime) - xOf(job.startTime)) - 12, 0);
      },
    });

    const shape = (key, shapeClassName, shapeDataName, level, shapeProperties) =>
      new vek.gantt.config.Shape({ key, shapeClassName, shapeDataName, level, shapeProperties });
    const bar = {
      fill: "var(--vekSelected)",
      stroke: "var(--vekBorderStrong)",
      strokeWidth: 1,
      rx: 4,
      ry: 4,
      height: 23,
    };
    const inset = vek.ui.getCore().getConfiguration().getRTL() ? -8 : 8;
    const text = { fill: "var(--vekText)", fontSize: 12, transform: `translate(${inset} -2)` };
    const label = { ...text, text: "{name}", isDuration: true }; // it stays in view with its bar
    return [
      shape("job", "vek.gantt.shape.Rectangle", "jobs", "5", { ...bar, title: "{name}", enableDnD: true }),
      shape("label", "launchpad.apps.plan.JobLabel", "jobs", "1", label),
      shape("link", "vek.gantt.shape.ext.rls.Relationship", "relationship", "10", {
        ...{ type: 1, strokeWidth: 1, lShapeforTypeFS: false },
        ...{ fromObjectPath: "{fromRow}", fromShapeId: "job", fromDataId: "{from}" },
        ...{ toObjectPath: "{toRow}", toShapeId: "job", toDataId: "{to}" },
      }),
    ];
  }

  return UIComponent.extend("launchpad.apps.plan.Component", {
    metadata: { manifest: "json" },

    init() {
      UIComponent.prototype.init.call(this);
      this.moves = new Moves(this.getModel(), (text) => vek.m.MessageBox.error(text));
    },

    createContent() {
      const { config, GanttChartContainer, GanttChartWithTable } = vek.gantt;
      const isPhone = vek.ui.Device.system.phone;
      const firstView = { startTime: january(3), endTime: january(isPhone ? 9 : 31) };
      const chart = new GanttChartWithTable({
        locale: new config.Locale(), // the plan's days are those of the workshop, wherever it is read
        timeAxis: new config.TimeAxis({
          planHorizon: new config.TimeHorizon(PLAN),
          initHorizon: new config.TimeHorizon(firstView),
        }),
        hierarchies: new config.Hierarchy({
          toolbarSchemeKey: config.EMPTY_TOOLBAR_SCHEME_KEY,
          columns: new config.HierarchyColumn({ title: "Machine", attribute: "name" }),
          expandedLevels: [["shop"]],
        }),
        shapeDataNames: ["jobs"],
        shapes: createShapes(),
        rows: { path: "/Resources", parameters: { expand: "jobs" } },
        relationships: { path: "/Links" },
        shapeDragEnd: [this.onDrop, this],
        shapeSelectionChange: () => this.tell(chart.getSelectedShapes()),
      });
      this.job = new vek.m.Text({ wrapping: false });
      const layout = new config.ContainerLayout({ selectionPanelSize: isPhone ? "42%" : "14rem" });
      const toolbar = new config.ToolbarScheme({
        key: config.DEFAULT_CONTAINER_TOOLBAR_SCHEME_KEY,
        customToolbarItems: new config.ToolbarGroup({ position: "L1", overflowPriority: "High" }),
        timeZoom: new config.TimeZoomGroup({ position: "R1", showZoomSlider: !isPhone }),
      });
      return new GanttChartContainer({
        containerLayouts: [layout],
        toolbarSchemes: [toolbar],
        ganttCharts: [chart],
        customToolbarItems: [this.job],
      });
    },

    /** The line above the plan follows the job wherever it is moved, also by others. */
    tell(selected) {
      this.job.unbindText().setText(selected.length > 1 ? `${selected.length} jobs` : "");
      if (selected.length !== 1) return;
      const path = `/${this.getModel().createKey("Jobs", selected[0].shapeData)}`;
      const parts = ["name", "resourceId", "startTime", "endTime"].map((name) => `${path}/${name}`);
      this.job.bindText({ parts, formatter: (...job) => this.describe(...job) });
    },

    /** "Drive shafts · Lathe 1 · Jan 9 – 11, 2027 · Planned"; nothing once it has been deleted. */
    describe(name, machine, startTime, endTime) {
      if (!startTime) return "";
      const now = Date.now();
      const state = startTime > now ? "Planned" : endTime > now ? "In progress" : "Done";
      // A phone has room for what its chart doesn't show.
      const names = vek.ui.Device.system.phone
        ? []
        : [name, this.getModel().getProperty(`/Resources('${machine}')/name`)];
      // It ends with the midnight after its last day.
      return [...names, days.formatRange(startTime, endTime - 1), state].join(" · ");
    },

    /**
     * The chart only tells where jobs were dropped. They move by whole days. Those of the grabbed one's machine go along
     * to another; the others, and all that keys move, stay on theirs.
     */
    onDrop(event) {
      const { sourceShapeData, targetData, originEvent } = event.getParameters();
      const jobs = sourceShapeData.map(({ shapeData }) => shapeData);
      const distance = (targetData.mouseTimestamp.startTime - jobs[0].startTime) / DAY;
      // A key moves them by a day on the finest scale too.
      const isKey = originEvent.type === "keydown";
      const wanted = Math.round(distance) || (isKey ? Math.sign(distance) : 0);
      // Beyond the plan's ends nobody would get at a job that goes along.
      const spaces = jobs.map(
        (job) => (wanted > 0 ? PLAN.endTime - job.endTime : job.startTime - PLAN.startTime) / DAY,
      );
      const days = Math.sign(wanted) * Math.min(Math.abs(wanted), Math.max(Math.floor(Math.min(...spaces)), 0));
      const former = jobs[0].resourceId;
      const target = isKey ? { id: former, type: "machine" } : targetData.objectInfo?.data;
      if (target?.type !== "machine") {
        vek.m.MessageToast.show("Drop a job on a machine.");
        return;
      }
      const shift = (time) => new Date(Number(time) + days * DAY);
      for (const job of jobs) {
        const resourceId = job.resourceId === former ? target.id : job.resourceId;
        if (!days && resourceId === job.resourceId) continue;
        this.moves.move(job, { startTime: shift(job.startTime), endTime: shift(job.endTime), resourceId });
      }
    },
  });
});
