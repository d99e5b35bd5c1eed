import { requiredText } from '../input';
import { row } from '../query';
import type { Family } from '../Service';

/** Only what differs from the copies that the apps carry. */
const collected = `
<h3>个人信息收集清单</h3>
<table>
  <tr><th>信息</th><th>用途</th><th>场景</th></tr>
  <tr><td>手机号</td><td>注册、登录和安全通知</td><td>注册或绑定手机号时</td></tr>
  <tr><td>昵称、头像</td><td>向好友和群成员展示身份</td><td>完善个人资料时</td></tr>
  <tr><td>聊天内容</td><td>传送消息并在设备间同步</td><td>发送消息时</td></tr>
  <tr><td>位置</td><td>发送位置、查找附近地点</td><td>使用位置功能并授权后</td></tr>
  <tr><td>设备信息、IP 地址与日志</td><td>识别异常登录、分析故障</td><td>使用服务期间</td></tr>
</table>`;

/** The current text of the legal documents, for everybody. An app shows its own copy of one that is empty here. */
export const policies: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS policies (
      type TEXT PRIMARY KEY,
      name TEXT NOT NULL,
      content TEXT NOT NULL DEFAULT ''
    );`,
  openOperations: {
    'GET /api/policy': ({ service, input }) =>
      row<{ name: string; content: string }>(
        service.db,
        'SELECT name, content FROM policies WHERE type = ?',
        [requiredText(input, 'type')],
      ) ?? { name: '', content: '' },
  },
  seed: (service) => {
    service.db.run("INSERT INTO policies VALUES ('collect', '个人信息收集清单', ?)", [collected.trim()]);
  },
};
