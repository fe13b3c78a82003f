import type ODataModel from "../ODataModel";

/** For an application's callback. Who gave it ends with the model, but the model may still have changes to send. */
export default function whileAlive<Arguments extends unknown[]>(
  model: ODataModel,
  callback?: (...args: Arguments) => void,
): ((...args: Arguments) => void) | undefined {
  return (
    callback &&
    ((...args) => {
      if (!model.bDestroyed) callback(...args);
    })
  );
}
