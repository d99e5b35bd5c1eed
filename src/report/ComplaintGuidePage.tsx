/*
 * Shows the complaint rules for the kind of target, with buttons to the earlier complaints and to
 * the form. Going on takes a confirmation first, then opens the form with the same target. The
 * form's result travels back through `nav.show`, and a true one closes this page with true as
 * well, so that its opener learns of it.
 */
import { intOf } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { ChatMessage } from '@/service';
import { Button, FileIcon, Page, ShieldIcon } from '@/ui';
import css from './ComplaintGuidePage.module.css';
import { ComplaintSubmitPage } from './form/ComplaintSubmitPage';
import { guideTexts } from './guideTexts';
import { ComplaintRecordsPage } from './records/ComplaintRecordsPage';
import { showContinueConfirm } from './showContinueConfirm';

/** Says what may be complained about, and leads to the form and to earlier complaints; see the route. */
export default function ComplaintGuidePage(params: ParamsOf<'complaint-guide'>) {
  const { targetKind, targetId, title, messages } = params;
  const page = usePage<boolean>();
  const { intro, rules, closing } = guideTexts[targetKind];
  const isGroup = targetKind === 'group';

  const goOn = async () => {
    // Declining the confirmation stops here. So does a target other than a group whose ID isn't a
    // number of at least 1; group IDs are exempt from that check.
    if (!(await showContinueConfirm(targetKind)) || (!isGroup && intOf(targetId) < 1)) return;
    // The route's parameters carry messages as JSON, while the form works with `ChatMessage`
    // objects.
    const target = { targetKind, targetId, title, messages: messages.map(ChatMessage.fromJson) };
    // When the form is left without a true result, this page stays open beneath it.
    if (await nav.show<boolean>('page', () => <ComplaintSubmitPage {...target} />)) page.close(true);
  };

  return (
    <Page
      title="投诉说明"
      background="var(--vemo-cell-bg)"
      footer={
        <div className={css.footer}>
          <Button
            className={css.records}
            onClick={() =>
              void nav.show('page', () => <ComplaintRecordsPage {...{ targetKind, targetId }} />)
            }
          >
            <FileIcon size={18} />
            投诉记录
          </Button>
          <Button className={css.go} onClick={() => void goOn()}>
            <ShieldIcon size={18} />
            继续投诉
          </Button>
        </div>
      }
    >
      <div className={css.text}>
        <p>{intro}</p>
        {isGroup && title.trim() && <p>投诉对象：{title.trim()}</p>}
        {rules.map((rule, at) => (
          <p key={rule}>
            {at + 1}. {rule}
          </p>
        ))}
        {closing.map((line) => (
          <p key={line} className={css.closing}>
            {line}
          </p>
        ))}
      </div>
    </Page>
  );
}
