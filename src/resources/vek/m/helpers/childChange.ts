/** What `_attachModifyAggregation` tells about a child that has come or gone. */
export default function childChange<Child>(event: { getParameter(name: string): unknown }) {
  return {
    child: event.getParameter("object") as Child,
    aggregation: event.getParameter("name") as string,
    isNew: event.getParameter("type") === "insert",
  };
}

export type ChildEvent = Parameters<typeof childChange>[0];
