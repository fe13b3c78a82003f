import queryOfLink from "../../client/queryOfLink";
import type ODataModel from "../ODataModel";
import type { ReadParameters } from "./Operations";
import type { Response } from "./records";

/**
 * All entities that the service has there, page by page, each with its answer. Fails with a `RequestError`.
 * @param former The query of the page before.
 */
export default async function readList(
  model: ODataModel,
  path: string,
  parameters: ReadParameters,
  former?: string,
): Promise<Response[]> {
  const answer = await new Promise<Response>((resolve, error) => {
    const success = (data: unknown, response: Response) => resolve({ ...response, data });
    model.read(path, { ...parameters, success, error, _isForSave: true });
  });
  const page: Response[] = answer.data.results.map((data: unknown) => ({ ...answer, data }));
  const query = queryOfLink(answer.data.__next);
  // A service that passes over the position gives the same page, for ever.
  if (!query || query === former) return page;
  return [...page, ...(await readList(model, path, { urlParameters: [query] }, query))];
}
