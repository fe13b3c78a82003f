import type Form from "./Form";
import type FormContainer from "./FormContainer";

/** The id of the heading that shows the title of a form or a group. */
export default function titleIdOf(owner: Form | FormContainer): string | undefined {
  const title = owner.getTitle();
  if (!title) return undefined;
  return typeof title === "string" ? `${owner.getId()}--title` : title.getId();
}
