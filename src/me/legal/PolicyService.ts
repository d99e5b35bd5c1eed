import { isMap, type JsonValue, textOf } from '@/base';
import type { ParamsOf } from '@/nav';
import type { ApiClient } from '@/service';
import type { LegalDoc } from './LegalDoc';
import { collectList, shareList } from './lists';
import { privacyPolicy } from './privacyPolicy';
import { userAgreement } from './userAgreement';

/** The names under which the service, too, knows the documents. */
type PolicyType = ParamsOf<'legal'>['document'];

/** Content is HTML, and empty when the service has none. */
export interface PolicyDoc {
  name: string;
  content: string;
}

/** What is shown when the service has no text or can't be reached. */
export const builtInDocuments: Record<PolicyType, () => LegalDoc> = {
  service: userAgreement,
  privacy: privacyPolicy,
  collect: collectList,
  share: shareList,
};

export class PolicyService {
  constructor(private readonly api: Pick<ApiClient, 'get'>) {}

  fetch(type: PolicyType): Promise<PolicyDoc> {
    return this.api.get('/api/policy', { type }, read);
  }
}

function read(data: JsonValue): PolicyDoc {
  const { name, content } = isMap(data) ? data : {};
  return { name: textOf(name).trim(), content: textOf(content).trim() };
}
