import { operator } from '../operator';

interface QualImage {
  /** The name of a picture in `public/certs`. */
  picture: string;
  caption?: string;
}

export interface QualItem {
  menuTitle: string;
  pageTitle: string;
  /** The certificate first, then what belongs to it. */
  images: [QualImage, ...QualImage[]];
  /** Labels with their values, the registration number first. */
  facts: [label: string, value: string][];
  purpose: string;
}

interface QualSection {
  title: string;
  items: QualItem[];
}

/** The operator's papers. These are samples: whoever runs the service puts their own in their place. */
export const qualifications: QualSection[] = [
  {
    title: '主体与知识产权类',
    items: [
      {
        menuTitle: '营业执照',
        pageTitle: '营业执照',
        images: [{ picture: '01_business_license' }],
        facts: [['统一社会信用代码', '示例 000000']],
        purpose: '证明运营主体依法登记，具备从事软件开发与信息服务的主体资格。',
      },
      {
        menuTitle: '计算机软件著作权登记证书',
        pageTitle: '软件著作权',
        images: [
          { picture: '02_software_copyright', caption: '登记证书' },
          { picture: '02_software_copyright_electronic', caption: '电子证书' },
        ],
        facts: [
          ['登记号', '示例 2026SR000000'],
          ['证书号', '软著登字第 000000 号'],
          ['著作权人', operator.name],
          ['软件名称', '澜朵'],
          ['软件包名', 'example.landuo.app'],
        ],
        purpose: '证明本软件的著作权归属。',
      },
      {
        menuTitle: '商标注册证',
        pageTitle: '商标注册证',
        images: [
          { picture: '03_trademark', caption: '商标注册证' },
          { picture: '03_trademark_license', caption: '商标独占许可授权书' },
        ],
        facts: [
          ['注册号', '第 00000000 号'],
          ['被许可人', operator.name],
        ],
        purpose: '证明本平台有权使用“澜朵”商标。',
      },
    ],
  },
  {
    title: '监管备案类',
    items: [
      {
        menuTitle: '移动应用程序备案',
        pageTitle: 'APP备案',
        images: [{ picture: '04_app_filing' }],
        facts: [
          ['备案号', operator.appFiling],
          ['主办单位', operator.name],
          ['服务名称', '澜朵'],
          ['审核通过日期', '2026年3月12日'],
        ],
        purpose: '证明本应用已依法履行备案手续。',
      },
      {
        menuTitle: '公安联网备案',
        pageTitle: '公安联网备案',
        images: [{ picture: '05_security_filing' }],
        facts: [['备案号', '示例公网安备00000000000000号']],
        purpose: '证明本平台已向公安机关办理联网备案。',
      },
    ],
  },
  {
    title: '经营许可证类',
    items: [
      {
        menuTitle: '增值电信业务经营许可证',
        pageTitle: '增值电信业务经营许可证',
        images: [{ picture: '06_telecom_license' }],
        facts: [['许可证编号', '示例B2-00000000']],
        purpose: '证明本平台可依法经营信息服务业务。',
      },
      {
        menuTitle: '网络文化经营许可证',
        pageTitle: '网络文化经营许可证',
        images: [{ picture: '07_culture_license' }],
        facts: [['许可证编号', '示例网文〔2026〕0000-000号']],
        purpose: '证明本平台可依法从事经营性互联网文化活动。',
      },
      {
        menuTitle: '广播电视节目制作经营许可证',
        pageTitle: '节目制作经营许可证',
        images: [{ picture: '08_programme_license' }],
        facts: [['许可证编号', '（示例）字第00000号']],
        purpose: '证明本平台可依法制作、发行视听节目。',
      },
    ],
  },
  {
    title: '安全评估类',
    items: [
      {
        menuTitle: 'APP 安全评估报告',
        pageTitle: '安全评估报告',
        images: [{ picture: '09_security_report' }],
        facts: [['报告编号', '示例 SA-2026-0000']],
        purpose: '证明本应用已完成安全评估，符合相关安全要求。',
      },
    ],
  },
];
