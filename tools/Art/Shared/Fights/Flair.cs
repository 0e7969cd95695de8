/*
 * Supplies the layers from which the effect of a Blow is composed; a Blow carries them as an array
 * of Flair delegates. Calling one with a zone, a tint and a duration returns layout text, and
 * nothing is stored between calls. Each lifts a template for one radius to a whole zone by
 * repeating it at every disc, while Rush and Slash stretch a single drawing over the zone's Reach.
 * The templates stay unformatted until Invariant turns them into text, which keeps decimal points
 * independent of the machine's culture.
 */
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>
/// One layer of a blow's effect: the particles, as a layout, that fill a zone in a tint for so many seconds.
/// </summary>
public delegate string Flair(Zone zone, Tint tint, float seconds);

/// <summary>
/// Looks that spread start at their final size divided by their growth. Waves with radius 2 starts
/// at 2 / 0.43 / 5 = 0.93 and grows fivefold to 4.65, where the ring's line lies at 2, on the
/// disc's edge. Warning does the same with 12, over the seconds passed in. Rush and Slash read
/// Reach, which throws for a zone without discs, whereas the layers made by Each return empty text
/// for it. Rush also takes its width from the first disc, so the order of the discs matters there.
/// </summary>
public static class Flairs
{
    /// <summary>The look "ring" has its line at this share of its size.</summary>
    private const float RingShare = 0.43f;

    /// <summary>A wave that runs out to the edge and leaves the ground darkened.</summary>
    public static readonly Flair Shock = Each(
        (r, tint, _) =>
            $"""
                <particles look="spot" facing="flat" burst="1" size="{r * 2.5f:0.##}" lifetime="0.7" fadeOut="0.8"
                    colour="{tint.Deep}70"
                           cover="0.9" />
                <particles look="ring" facing="flat" burst="2" size="{r
                    / RingShare
                    / 3:0.##}" growth="3" lifetime="0.34"
                    fadeOut="0.4"
                           colour="{tint.Light}" endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>
    /// Size, spawning area and number of shards all derive from the radius: for 2 the star measures
    /// 4.4, the shards start within 1.6 and there are 14 of them. The burst is rounded to a whole
    /// number by its format. Line breaks inside the braces belong to the C# expression and do not
    /// reach the text; those between attributes do, as harmless XML whitespace.
    /// </summary>
    public static readonly Flair Rubble = Each(
        (r, tint, _) =>
            $"""
                <particles look="star" facing="flat" burst="2" size="{r * 2.2f:0.##}" angle="0 360" lifetime="0.6"
                    colour="{tint.Light}"
                           endColour="{tint.Deep}" cover="0.8" />
                <particles look="shard" shape="disc" radius="{r * 0.8f:0.##}" direction="0 1 0" spread="25" burst="{r
                    * 7:0}"
                    speed="4 8"
                           gravity="22" size="0.3 0.6" stretch="0.6" angle="0 360" spin="-500 500" lifetime="0.5 0.7"
                           fadeOut="0.15"
                           colour="#74685C" cover="1" />
                """
    );

    /// <summary>
    /// Discards both tint and seconds, so dust looks alike under every blow. The puffs start on a
    /// small ring at 0.35 of the radius and run outward, with a speed that grows with the radius to
    /// cover larger discs: radius 1 gives 2.6 and radius 2 gives 5.2. The fixed 4 in the burst
    /// guarantees some dust even for a very small disc.
    /// </summary>
    public static readonly Flair Dust = Each(
        (r, _, _) =>
            $"""
                <particles position="0 0.25 0" look="puff" shape="ring" radius="{r * 0.35f:0.##}" burst="{4 + r * 3:0}"
                    speed="{r * 2.6f:0.##}"
                           drag="4.5" size="0.4 0.7" growth="1.9" angle="0 360" lifetime="0.45 0.7" fadeOut="0.7"
                           colour="#D8CBB080" cover="1" />
                """
    );

    /// <summary>Light that shoots up from the ground.</summary>
    public static readonly Flair Geyser = Each(
        (r, tint, _) =>
            $"""
                <particles look="beam" facing="upright" shape="disc" radius="{r * 0.85f:0.##}" burst="{2 + r * 3:0}"
                    size="2.2 3.6" stretch="0.2"
                           growth="1.4" lifetime="0.3 0.5" colour="{tint.Deep}" cover="0.8" />
                <particles look="streak" facing="flight" shape="disc" radius="{r:0.##}" direction="0 1 0" burst="{r
                    * 9:0}"
                    speed="7 14" drag="3"
                           size="0.1 0.17" stretch="7" lifetime="0.3 0.5" colour="{tint.Light}" cover="0.6" />
                """
    );

    /// <summary>
    /// The burst shows fire at once, and the rate keeps it alive for a fixed 0.35 seconds, not for
    /// the seconds of the blow. For radius 1 these are 6 and 22. A growth of 0.5 halves each flame
    /// over its life, while its colour runs from the light to the deep one, so the fire seems to
    /// burn out.
    /// </summary>
    public static readonly Flair Flames = Each(
        (r, tint, _) =>
            $"""
                <particles position="0 0.4 0" look="flame" shape="disc" radius="{r * 0.85f:0.##}" direction="0 1 0"
                    burst="{r * 6:0}"
                           rate="{r
                    * 22:0}" duration="0.35" speed="3 8" orbit="140" size="1.1 1.8" growth="0.5" lifetime="0.35 0.6"
                           colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>
    /// Here the burst depends on the radius squared, unlike the other layers, because the spikes
    /// must cover an area with even density. Radius 2 gives 2 * 2 * 3 + 4 = 16 and radius 3 gives
    /// 31. Large zones therefore become costly quickly, the more so as each disc of a zone gets its
    /// own burst.
    /// </summary>
    public static readonly Flair Spikes = Each(
        (r, tint, _) =>
            $"""
                <particles position="0 0.2 0" look="shard" facing="flight" shape="disc" radius="{r * 0.95f:0.##}"
                    direction="0 1 0" spread="22"
                           burst="{r * r * 3
                    + 4:0}" speed="3 5" drag="12" size="0.7 1.2" stretch="1.7" lifetime="0.6 0.8" fadeOut="0.25"
                           colour="{tint.Light}" endColour="{tint.Deep}" cover="1" />
                """
    );

    /// <summary>
    /// A single bolt lives for 0.14 seconds while new ones keep appearing for 0.5, which makes the
    /// flicker; a lifetime near the duration would turn it into a steady fence. Burst and rate
    /// follow the radius because the bolts stand on a ring at 0.9 of it, and a longer ring needs
    /// more of them: radius 1 gives 3 and 20.
    /// </summary>
    public static readonly Flair Bolts = Each(
        (r, tint, _) =>
            $"""
                <particles look="bolt" facing="upright" shape="ring" radius="{r * 0.9f:0.##}" burst="{r * 3:0}"
                    rate="{r * 20:0}" duration="0.5"
                           size="3 4.4" stretch="0.4" lifetime="0.14" fadeOut="0.3" colour="{tint.Light}"
                           endColour="{tint.Deep}" cover="0.9" />
                """
    );

    /// <summary>
    /// The factor 2.15 sizes this image directly from the radius, a little beyond the diameter, so
    /// radius 1 gives 2.15. RingShare is not used, as it holds for the look "ring" alone. The
    /// lifetime is fixed at 0.8 seconds, so the sign does not stretch to fit a longer blow.
    /// </summary>
    public static readonly Flair Rune = Each(
        (r, tint, _) =>
            $"""
                <particles look="rune" facing="flat" burst="2" size="{r * 2.15f:0.##}" spin="60" lifetime="0.8"
                    colour="{tint.Light}"
                           endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>Streaks that fall from the sky.</summary>
    public static readonly Flair Hail = Each(
        (r, tint, _) =>
            $"""
                <particles position="0 5 0" look="streak" facing="flight" shape="disc" radius="{r * 0.8f:0.##}"
                    direction="0 -1 0" burst="5"
                           rate="50" duration="0.25" speed="32" size="0.4 0.7" stretch="6" lifetime="0.15"
                           fadeOut="0.1" colour="{tint.Light}"
                           cover="0.7" />
                <particles position="0 0.4 0" look="star" shape="disc" radius="{r * 0.8f:0.##}" burst="3" rate="26"
                    duration="0.35" size="1.4 2.2"
                           angle="0 360" lifetime="0.22" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>A hole in the ground that draws everything in.</summary>
    public static readonly Flair Vortex = Each(
        (r, tint, _) =>
            $"""
                <particles look="spot" facing="flat" burst="2" size="{r * 2.6f:0.##}" growth="0.4" lifetime="0.65"
                    colour="#14042CF0" cover="1" />
                <particles look="crescent" facing="flat" burst="7" size="{r * 1.3f:0.##} {r * 2.3f:0.##}" growth="0.3"
                    angle="0 360" spin="700"
                           lifetime="0.6" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                <particles position="0 0.3 0" look="streak" facing="flight" shape="ring" radius="{r * 0.9f:0.##}"
                    direction="0 1 0" spread="12"
                           burst="{r * 6:0}" rate="{r
                    * 14:0}" duration="0.3" speed="2 5" orbit="260" size="0.09 0.15" stretch="6"
                           lifetime="0.3 0.5" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.7" />
                """
    );

    /// <summary>Rings in the air, as of a shout.</summary>
    public static readonly Flair Waves = Each(
        (r, tint, _) =>
            $"""
                <particles position="0 1.1 0" look="ring" facing="flat" burst="1" rate="11" duration="0.3"
                    size="{r / RingShare / 5:0.##}"
                           growth="5" lifetime="0.38" colour="{tint.Light}" endColour="{tint.Deep}" cover="0.8" />
                """
    );

    /// <summary>Blades all round, for as long as the blow lasts.</summary>
    public static readonly Flair Whirl = Each(
        (r, tint, seconds) =>
            $"""
                <particles position="0 0.8 0" look="crescent" facing="flat" shape="box" boxSize="0 0.9 0" burst="3"
                    rate="16"
                           duration="{seconds:0.##}" size="{r * 1.7f:0.##} {r
                    * 2.1f:0.##}" angle="0 360" spin="900" lifetime="0.26"
                           colour="{tint.Deep}" cover="0.9" />
                <particles position="0 0.9 0" look="crescent" facing="flat" burst="1" rate="8" duration="{seconds:0.##}"
                    size="{r * 2.15f:0.##}"
                           angle="0 360" spin="900" lifetime="0.22" colour="{tint.Light}" cover="0.4" />
                """
    );

    /// <summary>Lines of speed down the middle of the zone.</summary>
    public static readonly Flair Rush = (zone, tint, _) =>
        Invariant(
            $"""
            <particles position="0 0.95 {zone.Reach / 2:0.##}" look="streak" facing="flight" direction="0 0 1" burst="3"
                speed="0.5" size="0.9"
                       stretch="{zone.Reach
                / 0.9f:0.##}" lifetime="0.3" fadeOut="0.8" colour="{tint.Light}" endColour="{tint.Deep}"
                       cover="0.8" />
            <particles position="0 0.95 0.6" look="streak" facing="flight" shape="box"
                boxSize="{zone.Discs[0].Radius * 1.6f:0.##} 1 1"
                       direction="0 0 1" burst="16" speed="{zone.Reach * 3:0.##} {zone.Reach
                * 6:0.##}" drag="6" size="0.12 0.22" stretch="8"
                       lifetime="0.25 0.4" colour="{tint.Deep}" cover="0.9" />
            """
        );

    /// <summary>
    /// The ground of a blow that is still to come: its outline at once, and a ring that reaches it as the blow lands.
    /// </summary>
    public static readonly Flair Warning = Each(
        (r, _, seconds) =>
            $"""
                <particles look="spot" facing="flat" burst="1" size="{r
                    * 3:0.##}" lifetime="{seconds:0.##}" fadeIn="0.1"
                    fadeOut="0.05"
                           colour="#E0100878" cover="1" />
                <particles look="ring" facing="flat" burst="2" size="{r / RingShare:0.##}" lifetime="{seconds:0.##}"
                    fadeIn="0.06" fadeOut="0.05"
                           colour="#FF2814" cover="1" />
                <particles look="ring" facing="flat" burst="1" size="{r / RingShare / 12:0.##}" growth="12"
                    lifetime="{seconds:0.##}" fadeOut="0.05"
                           colour="#FFB070" cover="0.9" />
                """
    );

    /// <summary>
    /// The arc of an edge out to the zone's reach. A roll of 0 cuts to the left, 180 to the right, 90 from above.
    /// </summary>
    /// <param name="edge">The blade's own colours, where those of the blow would make a flame of the cut.</param>
    public static Flair Slash(float roll, int layers = 6, Tint? edge = null) =>
        (zone, tint, _) =>
            Invariant(
                $"""
                <object position="0 {Math.Min(1, zone.Reach * 0.4f):0.##} 0" rotation="0 0 {roll}">
                  <particles look="crescent" facing="flat" burst="{layers}"
                      size="{zone.Reach * 1.5f:0.##} {zone.Reach * 1.9f:0.##}" growth="1.12"
                             angle="-60 -40" spin="420" lifetime="0.2" fadeOut="0.6" colour="{(
                    edge ?? tint
                ).Deep}" cover="0.9" />
                  <particles look="crescent" facing="flat" burst="1" size="{zone.Reach
                    * 1.93f:0.##}" growth="1.12" angle="-40"
                      spin="420"
                             lifetime="0.16" colour="{(edge ?? tint).Light}" cover="0.2" />
                </object>
                """
            );

    /// <summary>
    /// Runs the template once per disc and wraps the result in an object at the disc's place on the
    /// ground, with a height of 0. Offsets in a template are therefore relative to the middle of
    /// its disc. The template must return a FormattableString: an ordinary interpolated string
    /// would have its numbers written in the current culture before Invariant could act, giving 0,5
    /// instead of 0.5 on some machines. The pieces are joined in the order of the discs without a
    /// separator, and a zone without discs gives an empty string.
    /// </summary>
    private static Flair Each(Func<float, Tint, float, FormattableString> fill) =>
        (zone, tint, seconds) =>
            string.Concat(
                zone.Discs.Select(disc =>
                    Invariant(
                        $"""
                        <object position="{disc.X:0.##} 0 {disc.Z:0.##}">{Invariant(
                            fill(disc.Radius, tint, seconds)
                        )}</object>
                        """
                    )
                )
            );
}
