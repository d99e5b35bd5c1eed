/**
 * Maps file names to the HTML that `draw.ts` prints as A5 pages and saves under those names, so a
 * value is markup although its key ends in `.pdf`. Each one carries the shared style itself,
 * because it is set as the whole content of a page.
 */
const style = `<style>body{font:15px/1.8 'Noto Sans CJK SC',sans-serif;color:#222}h1{font-size:24px}td,th{border:1px solid #ccc;padding:4px 12px;text-align:left}table{border-collapse:collapse;width:100%}</style>`;

/** Documents that people send each other. */
export const documents: Record<string, string> = {
  'hike.pdf': `${style}<h1>云顶山徒步路线</h1><p>全程 12.6 公里，累计爬升 680 米，约 5 小时。</p>
    <table><tr><th>时间</th><th>地点</th><th>说明</th></tr><tr><td>07:30</td><td>地铁六号线终点站 B 口</td><td>集合，点名</td></tr>
    <tr><td>08:20</td><td>东麓登山口</td><td>热身，分组</td></tr><tr><td>10:40</td><td>观景台</td><td>休息，合影</td></tr>
    <tr><td>12:00</td><td>山顶营地</td><td>午餐自带</td></tr><tr><td>14:30</td><td>西麓公交站</td><td>解散</td></tr></table>
    <p>请带：两升水、防晒、雨衣、登山杖、少量现金。</p>`,
  'plan.pdf': `${style}<h1>三季度产品计划</h1><h3>目标</h3><p>新用户次周留存从 64% 提到 71%。</p>
    <h3>里程碑</h3><ol><li>七月：首页改版上线，灰度一周。</li><li>八月：消息搜索提速，客服入口合并。</li><li>九月：会员体系二期，复盘。</li></ol>
    <h3>风险</h3><p>设计人手不足；老版本兼容需要额外两周。</p>`,
};
