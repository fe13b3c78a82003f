import type Model from "./Model";

/**
 * For those who have asked a model for something. They end with it, though it may still have changes to send, and then
 * hear nothing any more.
 */
const whileAlive = {
  call: <Arguments extends unknown[]>(model: Model, callback?: (...args: Arguments) => void) =>
    callback &&
    ((...args: Arguments) => {
      if (!model.bDestroyed) callback(...args);
    }),

  settle<Result>(model: Model, promise: Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      promise.then(whileAlive.call(model, resolve), whileAlive.call(model, reject));
    });
  },
};

export default whileAlive;
