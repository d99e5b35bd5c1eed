import { intOf, type JsonMap, textOf } from '@/base';

/** What the service says to a request for a code. The code itself comes only from a service without phones. */
export function readCodeReply(reply: JsonMap): { interval: number; devCode: string } {
  return { interval: intOf(reply.interval, 60), devCode: textOf(reply.dev_code).trim() };
}

export function codeSentText(devCode: string, sent = '验证码已发送'): string {
  return devCode ? `模拟验证码已填入：${devCode}` : sent;
}
