/*
 * Builds the particle XML of an attack's effect, one visual layer at a time, from the zone that is
 * struck, a pair of colours and a duration. Most layers are templates for a single radius;
 * ForEachDisc turns such a template into a layer that repeats it at the place of each disc in the
 * zone. Rush and Slash instead draw once for the whole zone and take their size from its Reach, so
 * they need a zone with at least one disc. All text is formatted with the invariant culture,
 * because a decimal comma would corrupt the numbers.
 */
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>Returns the XML of one part of an effect.</summary>
/// <param name="seconds">How long this part should be visible. Parts with a fixed duration ignore this value.</param>
public delegate string EffectLayer(Zone zone, Tint tint, float seconds);

/// <summary>
/// The layers keep no state: the same zone, tint and seconds give the same text, so one layer can
/// serve many effects. A result may hold several sibling elements without a common root, so whoever
/// joins layers has to supply the enclosing element. Only Whirl and Warning read the seconds.
/// </summary>
public static class EffectLayers
{
    /// <summary>
    /// The line of the ring image lies at 0.43 of the image's size. Dividing a radius by this gives
    /// the size at which the line falls on the edge of the disc: radius 2 needs size 4.65.
    /// </summary>
    private const float RingRadiusPerSize = 0.43f;

    /// <summary>
    /// The ring starts at a third of its full size and grows threefold, so it ends on the disc's
    /// edge: for radius 2 it goes from 1.55 to 4.65. Change the divisor and the growth together, or
    /// the wave stops short or overshoots. Two digits are appended to the deep colour, so that
    /// colour must have exactly six, as in #E8B070, which becomes #E8B07070.
    /// </summary>
    public static readonly EffectLayer Shock = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="spot" facing="flat" burst="1" size="{radius * 2.5f:0.##}" lifetime="0.7" fadeOut="0.8"
                    colour="{tint.Deep}70" cover="0.9" />
                <particles look="ring" facing="flat" burst="2" size="{radius / RingRadiusPerSize / 3:0.##}" growth="3"
                    lifetime="0.34" fadeOut="0.4" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>
    /// The number of shards follows the radius, so a disc of radius 2 throws 14 and one of radius 1
    /// throws 7. They start within 0.8 of the radius and keep a fixed stone colour, while the star
    /// beneath them takes the tint.
    /// </summary>
    public static readonly EffectLayer Rubble = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="star" facing="flat" burst="2" size="{radius * 2.2f:0.##}" angle="0 360" lifetime="0.6"
                    colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                <particles look="shard" shape="disc" radius="{radius * 0.8f:0.##}" direction="0 1 0" spread="25"
                    burst="{radius * 7:0}" speed="4 8" gravity="22" size="0.3 0.6" stretch="0.6" angle="0 360"
                    spin="-500 500" lifetime="0.5 0.7" fadeOut="0.15" colour="#74685C" cover="1" />
                """
    );

    /// <summary>
    /// Ignores the tint, because dust has the same colour under any attack. The constant 4 in the
    /// burst keeps small discs from looking bare: radius 1 gives 7 puffs and radius 2 gives 10.
    /// Larger discs also push their puffs out faster.
    /// </summary>
    public static readonly EffectLayer Dust = ForEachDisc(
        (radius, _, _) =>
            $"""
                <particles position="0 0.25 0" look="puff" shape="ring" radius="{radius * 0.35f:0.##}"
                    burst="{4 + radius * 3:0}" speed="{radius * 2.6f:0.##}" drag="4.5" size="0.4 0.7" growth="1.9"
                    angle="0 360" lifetime="0.45 0.7" fadeOut="0.7" colour="#D8CBB080" cover="1" />
                """
    );

    /// <summary>Beams of light that shoot up from the ground.</summary>
    public static readonly EffectLayer Geyser = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="beam" facing="upright" shape="disc" radius="{radius * 0.85f:0.##}"
                    burst="{2 + radius * 3:0}" size="2.2 3.6" stretch="0.2" growth="1.4" lifetime="0.3 0.5"
                    colour="{tint.Deep}" cover="0.8" />
                <particles look="streak" facing="flight" shape="disc" radius="{radius:0.##}" direction="0 1 0"
                    burst="{radius * 9:0}" speed="7 14" drag="3" size="0.1 0.17" stretch="7" lifetime="0.3 0.5"
                    colour="{tint.Light}" cover="0.6" />
                """
    );

    /// <summary>
    /// Combines a burst that fills the disc at once with a rate that feeds it for 0.35 seconds,
    /// whatever duration the caller passes. Both scale with the radius: radius 2 gives a burst of
    /// 12 and a rate of 44.
    /// </summary>
    public static readonly EffectLayer Flames = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles position="0 0.4 0" look="flame" shape="disc" radius="{radius * 0.85f:0.##}" direction="0 1 0"
                    burst="{radius * 6:0}" rate="{radius * 22:0}" duration="0.35" speed="3 8" orbit="140" size="1.1 1.8"
                    growth="0.5" lifetime="0.35 0.6" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>
    /// The burst grows with the square of the radius, as the area does, so that large discs stay as
    /// densely covered as small ones. Radius 1 gives 7 spikes and radius 2 gives 16; the added 4
    /// matters mostly for small discs.
    /// </summary>
    public static readonly EffectLayer Spikes = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles position="0 0.2 0" look="shard" facing="flight" shape="disc" radius="{radius * 0.95f:0.##}"
                    direction="0 1 0" spread="22" burst="{radius * radius * 3
                    + 4:0}" speed="3 5" drag="12" size="0.7 1.2"
                    stretch="1.7" lifetime="0.6 0.8" fadeOut="0.25" colour="{tint.Light}" endColour="{tint.Deep}"
                    cover="1" />
                """
    );

    /// <summary>
    /// The bolts stand on a ring, whose length grows in step with the radius, so burst and rate are
    /// linear in it: radius 2 gives 6 and 40. Counts are rounded to whole numbers, and a tiny
    /// radius such as 0.1 has a burst of 0.
    /// </summary>
    public static readonly EffectLayer Bolts = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="bolt" facing="upright" shape="ring" radius="{radius * 0.9f:0.##}" burst="{radius
                    * 3:0}"
                    rate="{radius * 20:0}" duration="0.5" size="3 4.4" stretch="0.4" lifetime="0.14" fadeOut="0.3"
                    colour="{tint.Light}" endColour="{tint.Deep}" cover="0.9" />
                """
    );

    /// <summary>
    /// The image is a little wider than the disc's diameter: 4.3 for radius 2. RingRadiusPerSize
    /// does not apply here, since it only describes the ring image.
    /// </summary>
    public static readonly EffectLayer Rune = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="rune" facing="flat" burst="2" size="{radius * 2.15f:0.##}" spin="60" lifetime="0.8"
                    colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>Streaks of light that fall from the sky.</summary>
    public static readonly EffectLayer Hail = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles position="0 5 0" look="streak" facing="flight" shape="disc" radius="{radius * 0.8f:0.##}"
                    direction="0 -1 0" burst="5" rate="50" duration="0.25" speed="32" size="0.4 0.7" stretch="6"
                    lifetime="0.15" fadeOut="0.1" colour="{tint.Light}" cover="0.7" />
                <particles position="0 0.4 0" look="star" shape="disc" radius="{radius * 0.8f:0.##}" burst="3" rate="26"
                    duration="0.35" size="1.4 2.2" angle="0 360" lifetime="0.22" colour="{tint.Light}"
                    endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>
    /// The growth values below 1 make the images shrink, which gives the inward pull: for radius 2
    /// the dark spot goes from 5.2 to 2.08. The spot keeps its own colour, so the hole stays dark
    /// under any tint; crescents and streaks take the tint.
    /// </summary>
    public static readonly EffectLayer Vortex = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles look="spot" facing="flat" burst="2" size="{radius * 2.6f:0.##}" growth="0.4" lifetime="0.65"
                    colour="#14042CF0" cover="1" />
                <particles look="crescent" facing="flat" burst="7" size="{radius * 1.3f:0.##} {radius * 2.3f:0.##}"
                    growth="0.3" angle="0 360" spin="700" lifetime="0.6" colour="{tint.Light}" endColour="{tint.Deep}"
                    cover="0.8" />
                <particles position="0 0.3 0" look="streak" facing="flight" shape="ring" radius="{radius * 0.9f:0.##}"
                    direction="0 1 0" spread="12" burst="{radius * 6:0}" rate="{radius
                    * 14:0}" duration="0.3" speed="2 5"
                    orbit="260" size="0.09 0.15" stretch="6" lifetime="0.3 0.5" colour="{tint.Light}"
                    endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>Rings that spread through the air, as from a shout.</summary>
    public static readonly EffectLayer Waves = ForEachDisc(
        (radius, tint, _) =>
            $"""
                <particles position="0 1.1 0" look="ring" facing="flat" burst="1" rate="11" duration="0.3"
                    size="{radius / RingRadiusPerSize / 5:0.##}" growth="5" lifetime="0.38" colour="{tint.Light}"
                    endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>Blades that spin around the attacker.</summary>
    public static readonly EffectLayer Whirl = ForEachDisc(
        (radius, tint, seconds) =>
            $"""
                <particles position="0 0.8 0" look="crescent" facing="flat" shape="box" boxSize="0 0.9 0" burst="3"
                    rate="16" duration="{seconds:0.##}" size="{radius * 1.7f:0.##} {radius * 2.1f:0.##}" angle="0 360"
                    spin="900" lifetime="0.26" colour="{tint.Deep}" cover="0.9" />
                <particles position="0 0.9 0" look="crescent" facing="flat" burst="1" rate="8" duration="{seconds:0.##}"
                    size="{radius * 2.15f:0.##}" angle="0 360" spin="900" lifetime="0.22" colour="{tint.Light}"
                    cover="0.4" />
                """
    );

    /// <summary>Speed lines for charges and thrusts.</summary>
    public static readonly EffectLayer Rush = (zone, tint, _) =>
        Invariant(
            $"""
            <particles position="0 0.95 {zone.Reach / 2:0.##}" look="streak" facing="flight" direction="0 0 1" burst="3"
                speed="0.5" size="0.9" stretch="{zone.Reach / 0.9f:0.##}" lifetime="0.3" fadeOut="0.8"
                colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
            <particles position="0 0.95 0.6" look="streak" facing="flight" shape="box"
                boxSize="{zone.Discs[0].Radius * 1.6f:0.##} 1 1" direction="0 0 1" burst="16"
                speed="{zone.Reach * 3:0.##} {zone.Reach * 6:0.##}" drag="6" size="0.12 0.22" stretch="8"
                lifetime="0.25 0.4" colour="{tint.Deep}" cover="0.9" />
            """
        );

    /// <summary>
    /// Marks the ground with a red circle before an attack. A ring grows from the middle of the circle, and reaches its
    /// edge when the attack hits.
    /// </summary>
    public static readonly EffectLayer Warning = ForEachDisc(
        (radius, _, seconds) =>
            $"""
                <particles look="spot" facing="flat" burst="1" size="{radius * 3:0.##}" lifetime="{seconds:0.##}"
                    fadeIn="0.1" fadeOut="0.05" colour="#E0100878" cover="1" />
                <particles look="ring" facing="flat" burst="2" size="{radius
                    / RingRadiusPerSize:0.##}" lifetime="{seconds:0.##}"
                    fadeIn="0.06" fadeOut="0.05" colour="#FF2814" cover="1" />
                <particles look="ring" facing="flat" burst="1" size="{radius / RingRadiusPerSize / 12:0.##}" growth="12"
                    lifetime="{seconds:0.##}" fadeOut="0.05" colour="#FFB070" cover="0.9" />
                """
    );

    /// <summary>Creates the curved trail of a swung blade.</summary>
    /// <param name="roll">
    /// Direction in which the blade moves, in degrees: 0 is to the attacker's left, 90 is down, 180 is to the
    /// attacker's right, and -90 is up.
    /// </param>
    /// <param name="layers">Number of overlapping images that form the trail. More images make it denser.</param>
    /// <param name="edge">
    /// Colours of the trail that the blade's edge leaves. Null for the colours of the attack.
    /// </param>
    public static EffectLayer Slash(float roll, int layers = 6, Tint? edge = null) =>
        (zone, tint, _) =>
        {
            // An edge replaces both colours of the attack, never just one, so the wide trail and
            // the thin highlight always match.
            var colours = edge ?? tint;
            // The trail hangs at 0.4 of the reach but no higher than 1: reach 2 gives 0.8, and
            // from 2.5 on it stays at 1. The roll turns the enclosing object, so both crescents
            // tilt together.
            return Invariant(
                $"""
                <object position="0 {Math.Min(1, zone.Reach * 0.4f):0.##} 0" rotation="0 0 {roll}">
                  <particles look="crescent" facing="flat" burst="{layers}"
                      size="{zone.Reach * 1.5f:0.##} {zone.Reach * 1.9f:0.##}" growth="1.12" angle="-60 -40" spin="420"
                      lifetime="0.2" fadeOut="0.6" colour="{colours.Deep}" cover="0.9" />
                  <particles look="crescent" facing="flat" burst="1" size="{zone.Reach * 1.93f:0.##}" growth="1.12"
                      angle="-40" spin="420" lifetime="0.16" colour="{colours.Light}" cover="0.2" />
                </object>
                """
            );
        };

    /// <summary>
    /// The template returns a FormattableString rather than a string, so its numbers are still
    /// unformatted when they arrive here and Invariant can decide the culture. With a plain string,
    /// the current culture would already have been applied. The template sees only the radius; the
    /// position is added by the wrapper and must not be repeated in the template.
    /// </summary>
    private static EffectLayer ForEachDisc(Func<float, Tint, float, FormattableString> createParticles) =>
        (zone, tint, seconds) =>
        {
            // Each disc receives a full set of particles, so a zone of three discs costs three
            // times as many as a single one, even where the discs overlap.
            var discs = zone.Discs.Select(disc =>
            {
                string particles = Invariant(createParticles(disc.Radius, tint, seconds));
                // The first disc on the left flank of Zone.Arc(4) has X -1.72 and Z 1, and yields
                // the position "-1.72 0 1".
                return Invariant($"""<object position="{disc.X:0.##} 0 {disc.Z:0.##}">{particles}</object>""");
            });
            // A zone without discs yields an empty string here, not an error.
            return string.Concat(discs);
        };
}
