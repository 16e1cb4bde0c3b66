/** The current that melts the ice off a conductor, and how long that takes. Nothing is rounded or checked. */
interface Conductor {
  /** mm, Ω/km, °C, m/s, mm, as typed */
  lineDiameter: string
  lineResistance: string
  temp: string
  windspeed: string
  lineThickness: string
}

const lg = (x: number) => Math.log(x) / Math.log(10)

export function deIcing(conductor: Conductor) {
  // Centimetres, and ohms a metre
  const d = parseFloat(conductor.lineDiameter) / 10
  const b = parseFloat(conductor.lineThickness) / 10
  const R = parseFloat(conductor.lineResistance) / 1000
  const v = parseFloat(conductor.windspeed)
  const air = parseFloat(conductor.temp)
  const cold = Math.abs(air - 2)

  const D = d + 2 * b
  const R0 = 0.92 * R
  /** Thermal resistances: of the ice, and of its surface in the wind */
  const RT0 = lg(D / d) / (273 * 0.0227)
  const RT1 = 1 / (0.09 * D + 0.22 + 0.73 * (v * D) ** (2 / 3))
  /** The heat that melting takes, and that which is lost meanwhile */
  const Q = 9 * d * b + ((0.0405 * D * D) / (RT0 + RT1)) * (RT1 + (0.22 * RT0) / lg(D / d)) * cold
  const loss = cold / (RT0 + RT1)

  return {
    minAmperes: (cold / (R0 * (RT0 + RT1))) ** 0.5,
    maxAmperes:
      ((((318 + 0.5 * air) / 1000) * 0.11 * d * 7.24 + 0.7 * ((v * d) / 2) ** 0.75 * (90 - air)) /
        (1.28 * R)) **
      0.5,
    minutesAt: (amperes: number) => 60 * (Q / (amperes * amperes * R0 - loss)),
    amperesFor: (minutes: number) => ((Q / (minutes / 60) + loss) / R0) ** 0.5,
  }
}
