export {
  APP_EVENT,
  AUDIT_NOTE,
  HARD_STOP,
  LOG_EDIT,
  MANIFEST_EDIT,
  saveEldEdits,
  saveEldEvent,
  saveMotorCarrierSupervisorEdit,
} from '../elog/eldEvents.ts'
