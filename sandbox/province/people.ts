/*
 * Creates the staff from the units in a fixed order: province, then each city with its own people
 * and the teams of its counties. A person's place in that order determines id, name, login name
 * and mobile number, so inserting somebody shifts these for all who follow. The demonstration
 * accounts are laid over finished persons at the end.
 */
import type { Person, RoleCode, Unit } from './types'
import { cities, counties, teams } from './units'

/**
 * Everybody who signs in or is named in a record: leaders of the province and of each city company, the patrol
 * teams of each county, construction workers and pilots.
 */
const roleNames: Record<Exclude<RoleCode, ''>, string> = {
  SGSLD: '省公司领导',
  DSGSLD: '市公司领导',
  DSGSSDLD: '市公司输电领导',
  DSGSSDZZ: '市公司输电专责',
  ZYBZ: '专业巡视班组长',
  ZYBY: '专业巡视班组成员',
  SDBZ: '属地巡视班组长',
  SDBY: '属地巡视班组成员',
  QZBZ: '群众护线班组长',
  QZBY: '群众护线班组成员',
}
/**
 * Matched to a county's teams by position, so a county may have at most four teams and their order
 * matters.
 */
const patrols: [leader: RoleCode, member: RoleCode, members: number][] = [
  ['ZYBZ', 'ZYBY', 3],
  ['ZYBZ', 'ZYBY', 3],
  ['SDBZ', 'SDBY', 2],
  ['QZBZ', 'QZBY', 2],
]

/** The accounts for demonstrations: the first person of the unit with that role. */
export const accounts: [unitId: string, roleName: string, name: string, loginName: string][] = [
  ['', roleNames.SGSLD, '管理员', 'admin'],
  ['C01', roleNames.DSGSSDLD, '陈丽', 'chenli'],
  ['C0111', roleNames.ZYBZ, '赵磊', 'zhaolei'],
  ['C0111', roleNames.ZYBY, '孙岩', 'sunyan'],
  ['C01', '施工作业人员', '王强', 'wangqiang'],
  ['C01', '无人机飞手', '费兴', 'feixing'],
]

/**
 * Splits after the first character: '李li' becomes '李' and 'li'.
 */
const syllables = (text: string) => text.split(' ').map((entry) => [entry[0], entry.slice(1)])
// 31 and 29 have no common divisor: taken in turn they give 899 different names.
const surnames = syllables(
  '李li 周zhou 吴wu 郑zheng 刘liu 黄huang 林lin 何he 郭guo 马ma 罗luo 梁liang 宋song 唐tang 许xu 韩han ' +
    '冯feng 邓deng 曹cao 彭peng 曾zeng 肖xiao 田tian 董dong 袁yuan 潘pan 蒋jiang 蔡cai 余yu 杜du 叶ye',
)
const givenNames = syllables(
  '静jing 航hang 伟wei 军jun 勇yong 涛tao 明ming 超chao 鹏peng 飞fei 波bo 斌bin 凯kai 浩hao 亮liang ' +
    '刚gang 平ping 辉hui 健jian 宁ning 峰feng 敏min 洋yang 东dong 华hua 松song 娟juan 杰jie 诚cheng',
)

/**
 * Both name lists are walked with the same counter: order 35 takes surname 4 and given name 6, and
 * gets the id P0036.
 */
function createPeople() {
  const people: Person[] = []
  // `job` is used only when `role` is empty; otherwise the role supplies its name.
  const add = (role: RoleCode, units: { city?: Unit; county?: Unit; team?: Unit }, job = '') => {
    const order = people.length
    const [surname, surnameLetters] = surnames[order % surnames.length]
    const [given, givenLetters] = givenNames[order % givenNames.length]
    people.push({
      id: `P${String(order + 1).padStart(4, '0')}`,
      name: surname + given,
      loginName: `${surnameLetters}${givenLetters}${order + 1}`,
      // No mobile carrier issues numbers that begin with 154.
      mobile: `154${String(order + 1).padStart(8, '0')}`,
      role,
      roleName: role ? roleNames[role] : job,
      city: units.city ?? null,
      county: units.county ?? null,
      team: units.team ?? null,
    })
  }

  add('SGSLD', {})
  add('SGSLD', {})
  for (const city of cities) {
    for (const role of ['DSGSLD', 'DSGSSDLD', 'DSGSSDZZ'] as const) add(role, { city })
    for (const job of ['施工作业人员', '施工作业人员', '无人机飞手']) add('', { city }, job)
    for (const county of counties.filter((unit) => unit.parentId === city.id)) {
      const own = teams.filter((unit) => unit.parentId === county.id)
      own.forEach((team, order) => {
        const [leader, member, members] = patrols[order]
        add(leader, { city, county, team })
        for (let i = 0; i < members; i++) add(member, { city, county, team })
      })
    }
  }

  for (const [unitId, roleName, name, loginName] of accounts) {
    // The team counts before the city, and the province's leaders, who have neither, match the
    // empty unit id.
    const unitOf = (person: Person) => (person.team ?? person.city)?.id ?? ''
    const person = people.find((one) => one.roleName === roleName && unitOf(one) === unitId)
    // Changes the person in place and keeps id, mobile number and units. An account that matches
    // nobody makes this throw while the module loads.
    Object.assign(person!, { name, loginName })
  }
  return people
}

export const people = createPeople()
