import type {
  ActionOf,
  ArgumentList,
  ArgumentsOf,
  FailureOf,
  Listener,
  ResultOf,
  ServiceName,
  UncheckedExec,
} from "../../container/calls";

export type ServiceCall<Service extends ServiceName> = <Action extends ActionOf<Service>>(
  success: Listener<NoInfer<ResultOf<Service, Action>>>,
  failure: Listener<NoInfer<FailureOf<Service, Action>>>,
  action: Action,
  ...args: ArgumentList<ArgumentsOf<Service, Action>>
) => void;

/** `container.exec` for one service. */
export default function callsTo<Service extends ServiceName>(service: Service): ServiceCall<Service> {
  const call = (success: Listener<unknown>, failure: Listener<unknown>, action: string, args: unknown[] = []) =>
    (container.exec as UncheckedExec)(success, failure, service, action, args);
  return call as ServiceCall<Service>;
}
