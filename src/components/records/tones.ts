/** State colours carry meaning, and nothing else does: green is well, orange serious, red critical, grey gone. */
const tones: [color: string, pattern: RegExp][] = [
  ['var(--critical)', /危急|危险|异常|驳回|未通过|不合格|逾期|离线|失败/],
  ['var(--serious)', /严重|待|审核|未处理|管控/],
  ['var(--gone)', /已结束|已关闭|已闭环|已归档|已取消|误报|忽略|未开始/],
  ['var(--well)', /一般|正常|完成|通过|合格|已消缺|在线|良好/],
]

export const toneOf = (state: string) =>
  tones.find(([, pattern]) => pattern.test(state))?.[0] ?? 'var(--accent)'
