/*
 * Builds what a figure's blows need in the game: timed events on the clip, effect templates and
 * weapon colliders. Arm is the way in and handles one blow per call. A missile adds only its name,
 * its sound and its launches, while other blows go through warning, travel, effect, hit windows
 * and weapon in turn. The results gather in Weapons, Effects and Missiles, so read them after the
 * last call. Clips refer to weapons by index, so the order of the calls matters.
 */
using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>Turns a figure's blows into clip events, effect templates and the weapons of its unit.</summary>
public sealed class Arsenal(string figure)
{
    private const float PushSeconds = 0.16f;
    private const float LeastWarning = 0.7f;

    /// <summary>Two windows must not fall into one frame, or the second finds everybody struck already.</summary>
    private const float GapBetweenHits = 0.07f;

    private static readonly (string Name, Tint Tint, string Sound, Flair Flair)[] Elements =
    [
        ("fire", Tint.Fire, "cast_fire", Flairs.Flames),
        ("ice", Tint.Ice, "cast_ice", Flairs.Spikes),
        ("thunder", Tint.Thunder, "cast_thunder", Flairs.Bolts),
        ("poison", Tint.Poison, "cast_poison", Flairs.Flames),
        ("dark", Tint.Dark, "cast_dark", Flairs.Vortex),
    ];

    /// <summary>In the order in which clips number them.</summary>
    public List<XElement> Weapons { get; } = [];

    /// <summary>By their paths.</summary>
    public OrderedDictionary<string, XElement> Effects { get; } = [];

    /// <summary>The templates that it shoots.</summary>
    public SortedSet<string> Missiles { get; } = new(StringComparer.Ordinal);

    public Motion Arm(Motion motion, Blow blow)
    {
        if (blow.Missile != null)
        {
            Missiles.Add(blow.Missile);

            // On the missile it would be cut off with the flight.
            if (blow.Sound != null)
                motion.Sound(motion.Blows[0].From, blow.Sound);
            // Shoots once per entry in motion.Blows; blow.Hits plays no part here. Returning now
            // leaves Weapons as it is, so a missile takes up no weapon number.
            return motion.Blows.Aggregate(motion, (shooting, shot) => shooting.Effect(shot.From, blow.Missile));
        }

        // The entries must be in order of time, because the first gives the start and the last
        // gives the end. Pauses between them are not kept: the hits are spread evenly over the
        // whole span.
        var (from, to) = (motion.Blows[0].From, motion.Blows[^1].To);
        // Assigning to an existing key replaces its template, so two clips of one figure need
        // different names.
        string name = $"Blows/{figure}_{motion.Name}";
        if (blow.Warns)
        {
            // The mark appears at time 0, so the start of the blow is also the length of the
            // warning. A blow that starts at 0.6 throws here.
            ArgumentOutOfRangeException.ThrowIfLessThan(from, LeastWarning, $"the warning of {name}");
            Effects[$"{name}_warning"] = Effect(new Blow(blow.Covered, blow.Impact, Flairs.Warning), from + 0.05f);
            motion.Effect(0, $"{name}_warning");
        }

        if (blow.Travel > 0)
        {
            // Without a charge, the step ends as the blow begins: for a blow at 0.5 it starts at
            // 0.36. A charge moves during the blow instead.
            motion.Travel(
                blow.Charges ? from + 0.001f : Math.Max(0, from - 0.14f),
                blow.Travel,
                blow.Charges ? to - from : 0.14f
            );
        }
        if (blow.IsAncient)
        {
            ShowByElement(motion, name, blow, from);
        }
        else if (blow.Flairs.Length > 0)
        {
            // Sound, tint and camera shake are written into this template, so they need at least
            // one flair to appear.
            Effects[name] = Effect(blow, to - from);
            motion.Effect(from, name);
        }

        // The gap is added once before dividing, so that the last window ends exactly at "to".
        // From 1.0 to 1.5 with two hits, each is 0.285, and the windows are 1.0 to 1.215 and 1.285
        // to 1.5.
        float each = (to - from + GapBetweenHits) / blow.Hits;
        for (int hit = 0; hit < blow.Hits; hit++)
        {
            // The weapon is added only after this loop, so Count is the index that it will get,
            // and all hits of the blow share it.
            motion.Event(from + hit * each, $"EnableWeapon({Weapons.Count})");
            motion.Event(from + (hit + 1) * each - GapBetweenHits, "DisableWeapon()");
        }

        Weapons.Add(Weapon(motion.Name, blow));
        return motion;
    }

    private static XElement Weapon(string clip, Blow blow)
    {
        var impact = blow.Impact;
        string push =
            impact.Metres <= 0 ? "None"
            : blow.Charges ? "Attacker"
            : "Radiate";
        var volumes = blow.Zone.Discs.Select(disc =>
            Invariant(
                $"""
                <CapsuleCollider Centre="{disc.X:0.##} 1 {disc.Z:0.##}" Radius="{disc.Radius:0.##}"
                    Height="{disc.Radius * 2 + 2:0.##}"
                               Sweeps="true" enabled="false" />
                """
            )
        );
        // The speed is the distance divided by the time, so a push of 1.2 metres gives 7.5.
        // Invariant keeps the decimal point on computers whose language uses a comma.
        return XElement.Parse(
            Invariant(
                $"""
                <object id="blow_{clip}">
                  <KQ_ColliderCtrl m_bIsWeapon="true" m_vColliderHost="#host" m_iHitAnimState="{impact.State}"
                      m_vHitBlends="{impact.Blend}"
                                   m_ePushDIR="{push}" m_fPushVelocity="{impact.Metres
                    / PushSeconds:0.##}" m_fPushTime="{PushSeconds}"
                                   m_vTargetHitFXs="Prefabs/FX/{impact.Effect}" />
                  {string.Concat(volumes)}
                </object>
                """
            )
        );
    }

    private static XElement Effect(Blow blow, float seconds)
    {
        var effect = XElement.Parse(
            Invariant(
                $"""
                <use template="Prefabs/FX/Bases/passing">
                  <change of="#life" m_fTime="{seconds + (blow.Sound == null ? 0.8f : 1.3f):0.##}" />
                  {string.Concat(blow.Flairs.Select(flair => flair(blow.Covered, blow.Tint, seconds)))}
                </use>
                """
            )
        );

        // A giant's blows reach further, and must be seen to.
        foreach (var particles in effect.Descendants("particles"))
            particles.SetAttributeValue("scales", true);
        if (blow.Sound != null)
            effect.Add(new XElement("SoundSource", new XAttribute("clip", blow.Sound), new XAttribute("range", 45)));
        if (blow.Tint != Tint.Steel)
            effect.Add(new XElement("ElementColours"));
        if (blow.Jolt > 0)
            effect.Add(new XElement("CameraShake", new XAttribute("Degrees", blow.Jolt)));
        return effect;
    }

    private void ShowByElement(Motion motion, string name, Blow blow, float time)
    {
        foreach (var (element, tint, sound, flair) in Elements)
        {
            // The copy keeps the blow's own flairs and adds the one of the element. Fire and
            // poison share a flair, and differ only in tint and sound.
            Effects[$"{name}_{element}"] = Effect(
                blow with
                {
                    Tint = tint,
                    Sound = sound,
                    Flairs = [.. blow.Flairs, flair],
                },
                0.4f
            );
        }
        string all = string.Join(' ', Elements.Select(element => $"Prefabs/FX/{name}_{element.Name}"));
        Effects[name] = XElement.Parse(
            $"""
            <object>
              <KQ_AncientElementalCtrl m_vAncinetFXs="{all}" />
              <KQ_AncientAdditionalEffectCtrl m_vGroupOpenEffect="Prefabs/FX/fx_cast"
                  m_vAllOpenEffect="Prefabs/FX/fx_overforce" />
            </object>
            """
        );
        motion.Event(time, $"AncientExecFX(@Prefabs/FX/{name})");
    }
}
