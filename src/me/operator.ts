const setting = (value: string | undefined, otherwise: string) => value?.trim() || otherwise;

/** Who runs the service. Each release build names its own; the rest shows what stands here. */
export const operator = {
  name: setting(import.meta.env.VITE_OPERATOR_NAME, '澜朵示例科技有限公司'),
  address: setting(import.meta.env.VITE_OPERATOR_ADDRESS, '示例省示例市示例路 1 号'),
  mail: setting(import.meta.env.VITE_OPERATOR_MAIL, 'support@landuo.example'),
  domain: setting(import.meta.env.VITE_OPERATOR_DOMAIN, 'landuo.example'),
  appFiling: setting(import.meta.env.VITE_OPERATOR_APP_FILING, '示例ICP备00000000号-1A'),
};
