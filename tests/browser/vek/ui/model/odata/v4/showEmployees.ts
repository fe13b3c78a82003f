import { expect } from "vitest";
import { type Any, connect, employees, textsOf, until } from "./company";

/** A list of employees, whose entries wait for a save. */
export default async function showEmployees(parameters: object = {}, more?: object) {
  const connection = connect({ updateGroupId: "edit", ...parameters });
  const { model, service } = connection;
  const list = connection.create(employees(more));
  await until(() => expect(textsOf(list)[0]).toBe("Ada"));
  const contextOf = (name: string) =>
    list
      .getBinding("rows")
      .getContexts()
      .find((context: Any) => context.getProperty("Name") === name);
  const nameOf = async (id: string) => (await service.call("edit", `EMPLOYEES('${id}')`)).Name;
  const save = () => model.submitBatch("edit").catch(() => {});
  return { ...connection, list, rows: list.getRows(), binding: list.getBinding("rows"), contextOf, nameOf, save };
}
