/** A class without state whose instances have the given members. Those of a service lie in several modules. */
function classOf<Members extends object>(members: Members): new () => Members {
  class Service {}
  Object.assign(Service.prototype, members);
  return Service as new () => Members;
}

export default classOf;
