/*
 * Answers requests about who the user is and what the phone offers them: login, personal records,
 * password changes, the patrol menu and the releases. Handlers registered through `open` serve
 * phones without a login; the others receive the signed-in person as their second argument. Login
 * finds a person in the province and hands out the token that later requests carry. Changed
 * passwords are the one state kept here, per world; records and menu are derived from the person's
 * role, team, county and city at each request.
 */
import { dayText, endpoints, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Person, RoleCode } from '../../province/types'
import { tokenOf } from '../../world'
import { demoPassword, passwordsOf } from './state'

/** Login, the user's own record, the patrol menu, the heartbeat, the versions of the application. */
export default function accounts(services: Services, world: World) {
  const passwords = passwordsOf(world)
  // Until a password has been saved for the person, the demo password holds.
  const passwordOf = (person: Person) => passwords.get(person.id) ?? demoPassword
  const { get, post, open } = endpoints(services)
  versions(services)

  open.get('kavoAuth/user/login', ({ username, password }) => {
    const person = province.person(username)
    // An unknown name and a wrong password get the same answer.
    if (!person || password !== passwordOf(person)) return refused('登录失败', '用户名或密码错误')
    // The token is the answer's data; the user record travels beside it as data2.
    return ok(tokenOf(person), { data2: userRecord(person) })
  })

  open.get('kavoSystem/login/receiveheart', () => ok())
  open.get('mobileBackstage/appCommon/vpnConnect', () => ok())

  post('kavoSystem/sys/menu/getAppMenuListByUserId', (_, user) => ok(menuFor(user)))

  get('kavoSystem/sys/user/getlogininfo', (_, user) =>
    ok({ ...userRecord(user), sex: '男', userAge: 36, headPhoto: `head/${user.id}` }),
  )

  post('kavoSystem/sys/user/user', ({ id }) => {
    // The person is looked up by id here, by login name at login.
    const person = province.person(id)
    if (!person) return refused('没有该用户', '没有该用户')
    return ok({
      id: person.id,
      deptId: person.team?.id ?? null,
      companyId: person.city?.id ?? null,
      name: person.name,
      loginFlag: '1',
      loginName: person.loginName,
      roleId: person.role,
      userType: '1',
      remarks: null,
      isCountOnline: '1',
      oldpassword: `stored-${person.id}`,
      photo: `head/${person.id}`,
      sysEmp: { empCode: person.id, mobileNumber: person.mobile, sex: '1', status: '1' },
    })
  })

  post('kavoSystem/sys/user/save', ({ id, newPassword }, user) => {
    // Users may change their own password, and the administrator anybody's.
    if (user.id !== id && user.loginName !== 'admin') return refused('无权修改', '只能修改自己的密码')
    if (!newPassword) return refused('密码为空', '新密码不可为空')
    // Stored under the person's id, the key that passwordOf reads, so the next login already asks
    // for the new password.
    passwords.set(id, newPassword)
    return ok('密码修改成功')
  })

  get('mobileBackstage/appCommon/getUserInfo', (_, user) => ok(roleRecord(user)))
}

/** The login's user record */
function userRecord(person: Person) {
  // Members of a team and construction workers. For others, spreading false adds nothing, so
  // indexVisible is absent from their record rather than set to another value.
  const patrols = Boolean(person.team) || person.roleName === '施工作业人员'
  return {
    userName: person.name,
    userId: person.id,
    loginName: person.loginName,
    companyName: person.city?.name ?? '省公司',
    deptName: person.team?.name ?? person.county?.name ?? '输电管理部',
    roleName: person.roleName,
    ...(patrols && { indexVisible: '0' }),
    mobileNumber: person.mobile,
    companyPmsId: person.city?.pmsId ?? '',
    idNo: person.id,
    area: person.city?.name ?? '',
  }
}

/**
 * Goes from the smallest unit to the largest, and the order matters: a person with a team and a
 * city gets '4', not '2'. Without any unit it is '1'.
 */
function departmentGrade({ team, county, city }: Person) {
  if (team) return '4'
  if (county) return '3'
  return city ? '2' : '1'
}

/** `UserRoleInfo`, which gates what a user may do */
const roleRecord = (person: Person) => ({
  enname: person.role,
  group_id: person.city?.id ?? '',
  group_name: person.city?.name ?? '省公司',
  group_id_pms: person.city?.pmsId ?? 'PMS',
  dept_id: person.team?.id ?? '',
  department_type: person.team ? '1' : '0',
  department_grade: departmentGrade(person),
})

/** Who sees an entry: everybody, patrol teams, those who plan and assign, or those who review */
type Audience = 'patrols' | 'plans' | 'reviews'

/**
 * An entry without an audience is for everybody. The phone gets the entries in this order, as
 * menuFor filters them without sorting.
 */
const menu: [group: string, code: string, name: string, audience?: Audience][] = [
  ['501', 'ydxj_001', '保电巡视'],
  ['501', 'ydxj_002', '快速巡视', 'patrols'],
  ['501', 'ydxj_003', '故障巡视'],
  ['501', 'ydxj_004', '定期巡视'],
  ['501', 'ydxj_005', '特殊巡视'],
  ['501', 'ydxj_014', '巡视计划', 'plans'],
  ['501', 'ydxj_009', '巡视记录'],
  ['501', 'ydxj_023', '专业指派', 'plans'],
  ['501', 'ydxj_021', '辅助指派', 'plans'],
  ['501', 'ydxj_022', '属地指派', 'plans'],
  ['501', 'ydxj_034', '树障测量'],
  ['501', 'ydxj_035', '危险点识别'],
  ['501', 'ydxj_036', '无人机查找'],
  ['502', 'ydxj_024', '缺陷上报', 'patrols'],
  ['502', 'ydxj_010', '缺陷管理'],
  ['502', 'ydxj_025', '隐患上报', 'patrols'],
  ['502', 'ydxj_011', '隐患管理'],
  ['503', 'ydxj_006', '我的蹲守', 'patrols'],
  ['503', 'ydxj_015', '蹲守任务'],
  ['503', 'ydxj_012', '蹲守记录'],
  ['503', 'ydxj_017', '创建蹲守', 'plans'],
  ['504', 'ydxj_007', '红外检测'],
  ['504', 'ydxj_008', '接地检测'],
  ['504', 'ydxj_013', '检测记录'],
  ['504', 'ydxj_016', '检测计划', 'plans'],
  ['505', 'ydxj_029', '智能导航'],
  ['505', 'scanCodePage', '扫码识别'],
  ['505', 'threeSpans', '三跨巡视'],
  ['505', 'poiltRecord', '无人机巡视'],
  ['505', 'ydxj_027', '接地开挖'],
  ['505', 'ydxj_028', '接地整改'],
  ['505', 'ydxj_026', '督察整改'],
  ['505', '01', '验收计划'],
  ['505', 'ydxj_020', '位置采集', 'patrols'],
  ['505', 'ydxj_018', '位置审核', 'reviews'],
  ['505', 'ydxj_019', '位置看板', 'plans'],
  ['505', 'lineStatus', '到位分析', 'plans'],
  ['505', 'ydxj_030', '微拍'],
  ['505', 'ydxj_031', '通道可视'],
  ['505', 'ydxj_032', '设备列表'],
  ['505', 'offLineLoad', '数据缓存', 'patrols'],
  ['505', 'offLineLook', '离线上传', 'patrols'],
  ['505', 'ydxj_033', '操作说明'],
]

/**
 * Roles that plan and assign although their holders belong to a team.
 */
const teamLeaders: RoleCode[] = ['ZYBZ', 'SDBZ', 'QZBZ']
/**
 * Decides by role and team. A team member with the role SDBZ sees 'patrols' and 'plans' but not
 * 'reviews'; a person with a role and no team sees 'plans' and 'reviews'; one with neither is left
 * with the entries for everybody.
 */
const sees: Record<Audience, (person: Person) => boolean> = {
  patrols: ({ team }) => Boolean(team),
  plans: ({ role, team }) => Boolean(role) && (!team || teamLeaders.includes(role)),
  reviews: ({ role, team }) => Boolean(role) && !team,
}

/** The administrator sees everything; pilots and construction workers have no patrol work of their own. */
export const menuFor = (person: Person) =>
  menu
    .filter(([, , , audience]) => person.loginName === 'admin' || !audience || sees[audience](person))
    .map(([samllType, modelCode, modelName]) => ({
      keyId: `menu-${modelCode}`,
      modelCode,
      modelName,
      samllType,
    }))

/** Newest first: the version that the phones are offered, then those they have had. */
const releases = [
  { name: '2.7.0', days: -2, notes: ['离线数据缓存更快', '地图支持三跨图层', '修复个别机型拍照后闪退'] },
  { name: '2.6.0', days: -38, notes: ['新增蹲守任务与签到', '巡视上报支持多张照片', '优化杆塔导航'] },
  { name: '2.5.2', days: -97, notes: ['修复网络切换后需重新登录的问题', '告警列表加载更快'] },
  { name: '2.5.0', days: -140, notes: ['新增覆冰监测专题', '隐患管理按状态分类', '支持扫码识别杆塔'] },
  { name: '2.4.0', days: -215, notes: ['新增无人机巡视计划', '缺陷库更新'] },
]

function versions(services: Services) {
  // These paths lie under /appfile and are open, so a phone can ask for a new version before
  // anybody has signed in.
  const { get } = endpoints(services, '/appfile').open
  // Returns the bare list, without the envelope that ok() puts around other answers. The notes are
  // numbered and joined with line breaks in HTML.
  get('vpn/getVpnVersion', () =>
    releases.map(({ name, days, notes }) => ({
      versionName: name,
      recDate: dayText(days),
      versionContent: notes.map((note, index) => `${index + 1}. ${note}`).join('<br/>'),
    })),
  )
  get('version', () => {
    // Takes the first release, so a new one has to be added at the top of the list. Its name
    // without the dots becomes the version code: 2.7.0 gives 270.
    const [{ name, notes }] = releases
    const row = {
      version_code: Number(name.replaceAll('.', '')),
      version_name: name,
      version_content: notes.join('；'),
      app_name: 'Corvane',
    }
    return ok([row])
  })
  // Sends a short text under the content type of an Android package, so a download can be tried
  // without a real installer.
  get('version_url', (_, c) =>
    c.body('stand-in installer', 200, { 'content-type': 'application/vnd.android.package-archive' }),
  )
}
