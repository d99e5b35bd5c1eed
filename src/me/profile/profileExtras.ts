import { imApi } from '@/service';
import { onSessionEnd } from '@/session';
import { ProfileExtraStore } from './ProfileExtraStore';

export const profileExtraStore = new ProfileExtraStore(imApi);

onSessionEnd(() => profileExtraStore.clear());
