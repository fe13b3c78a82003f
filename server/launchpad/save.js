/** Sends a model's edits. Gives whether the service has taken them; those that are made meanwhile wait for the next save. */
vek.ui.define([], () => async (model) => {
  let isSaved = true;
  const error = () => {
    isSaved = false;
  };
  // One request carries all edits, of which some can be refused.
  const success = ({ __batchResponses: answers }) => answers.some(({ message }) => message) && error();
  await model.submitChanges({ success, error }).completed;
  return isSaved;
});
