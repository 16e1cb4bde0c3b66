import { h } from 'vue'
import '@/app/main'
import { screen } from '@/app/services/lives'
import { router } from '@/app/services/router'
import BareScreen from './BareScreen.vue'

/** The application with two bare screens in its route table: what a tap on a real one is measured against. */
for (const [path, fetches] of [
  ['/bare', false],
  ['/bareAsking', true],
] as const)
  router.addRoute(
    screen(path, {
      life: 'visit',
      page: async () => ({ default: { render: () => h(BareScreen, { fetches }) } }),
    }),
  )
