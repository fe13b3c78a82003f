vek.ui.define([], () => (model) => {
  const { List, MessageBox, MessageToast, StandardListItem } = vek.m;
  const euros = new Intl.NumberFormat("en", { style: "currency", currency: "EUR" }).format;

  function decide(event) {
    const request = event.getSource().getBindingContext().getObject();
    MessageBox.show(`${request.from} asks for ${euros(request.amount)}. ${request.reason}`, {
      title: request.title,
      actions: ["Approve", "Reject", MessageBox.Action.CANCEL],
      onClose(action) {
        if (!action || action === MessageBox.Action.CANCEL) return;
        const others = model.getProperty("/approvals").filter((other) => other !== request);
        model.setProperty("/approvals", others);
        MessageToast.show(action === "Approve" ? "Approved" : "Rejected");
      },
    });
  }

  const template = new StandardListItem({
    title: "{title}",
    description: "{from}",
    info: { path: "amount", formatter: euros },
    icon: "vek-icon://{icon}",
    type: "Navigation",
    press: decide,
  });
  return new List({ noDataText: "Nothing is waiting for you.", items: { path: "/approvals", template } });
});
