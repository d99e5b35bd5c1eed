import { authService } from '@/service';
import { sessionController } from '@/session';

/** Fails when the service refuses the value. */
export function changeProfile(...[field, value]: Parameters<typeof authService.editField>): Promise<void> {
  return sessionController.changeProfile({ [field]: value }, () => authService.editField(field, value));
}
