/*
 * Turns a figure's attacks into animation events, effect templates and weapon colliders. AddAttack
 * is the way in: it writes events to the motion it is given, and collects the XML in Weapons and
 * Effects and projectile names in Projectiles. A projectile attack takes a short path of its own,
 * without a weapon or a template. Other attacks get their optional warning, travel and effect
 * first, then their hit windows, and last their weapon. Events name a weapon by its index in
 * Weapons, so keep that list in the order of the calls.
 */
using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>Creates the colliders, effects and animation events of a figure's attacks.</summary>
public sealed class AttackBuilder(string figure)
{
    private const float PushSeconds = 0.16f;

    /// <summary>Players need this time to leave the marked area before an attack hits.</summary>
    private const float MinWarningSeconds = 0.7f;

    /// <summary>With a shorter pause, two hits could count as one when the game runs slowly.</summary>
    private const float SecondsBetweenHits = 0.07f;

    /// <summary>
    /// The names become the endings of effect paths, and AddElementEffects goes through this list
    /// twice: once to create the templates and once to list their paths.
    /// </summary>
    private static readonly (string Name, Tint Tint, string Sound, EffectLayer Layer)[] AncientElements =
    [
        ("fire", Tint.Fire, "cast_fire", EffectLayers.Flames),
        ("ice", Tint.Ice, "cast_ice", EffectLayers.Spikes),
        ("thunder", Tint.Thunder, "cast_thunder", EffectLayers.Bolts),
        ("poison", Tint.Poison, "cast_poison", EffectLayers.Flames),
        ("dark", Tint.Dark, "cast_dark", EffectLayers.Vortex),
    ];

    /// <summary>
    /// Only append to this list. Removing or sorting entries would make EnableWeapon events that
    /// are already written point to other weapons.
    /// </summary>
    public List<XElement> Weapons { get; } = [];

    /// <summary>
    /// The keys leave out the "Prefabs/FX/" prefix, which is added where a path is written into XML
    /// or into an AncientExecFX event.
    /// </summary>
    public OrderedDictionary<string, XElement> Effects { get; } = [];

    /// <summary>
    /// Names of the projectiles that the attacks shoot. Their templates already exist in Prefabs/FX, and are not
    /// created here.
    /// </summary>
    public SortedSet<string> Projectiles { get; } = new(StringComparer.Ordinal);

    public Motion AddAttack(Motion motion, Attack attack)
    {
        // Attack.Shoot creates a zone without circles, so the steps below would only produce a
        // weapon without colliders.
        if (attack.Projectile != null)
        {
            AddProjectile(motion, attack, attack.Projectile);
            return motion;
        }

        // HitWindows must have at least one entry and be in order of time. Only the outer ends are
        // used, and HitCount decides how many windows the attack gets between them.
        float start = motion.HitWindows[0].From;
        float end = motion.HitWindows[^1].To;
        string effectPath = $"Blows/{figure}_{motion.Name}";
        if (attack.HasWarning)
            AddWarning(motion, attack, effectPath, start);
        if (attack.TravelMetres > 0)
            AddTravel(motion, attack, start, end);

        if (attack.IsAncient)
        {
            AddElementEffects(motion, attack, effectPath, start);
        }
        else if (attack.Layers.Length > 0)
        {
            Effects[effectPath] = CreateEffect(attack, end - start);
            motion.ShowEffect(start, effectPath);
        }

        // Each share holds one window and one pause, and the extra pause in the sum makes the last
        // window end exactly at "end". With three hits from 0.8 to 1.4, a share is about 0.223
        // seconds and a window about 0.153. A window has a length above zero only while end -
        // start is more than 0.07 * (HitCount - 1).
        float secondsPerHit = (end - start + SecondsBetweenHits) / attack.HitCount;
        for (int hit = 0; hit < attack.HitCount; hit++)
        {
            // Count is the index of the weapon that is added below. Adding it before this loop
            // would make these events name the next one.
            motion.Event(start + hit * secondsPerHit, $"EnableWeapon({Weapons.Count})");
            motion.Event(start + (hit + 1) * secondsPerHit - SecondsBetweenHits, "DisableWeapon()");
        }
        Weapons.Add(CreateWeapon(motion.Name, attack));
        return motion;
    }

    private static XElement CreateWeapon(string clip, Attack attack)
    {
        var reaction = attack.Reaction;
        string pushDirection = "Radiate";
        // This case comes first, so a charge whose reaction has no push, such as Pin, also gets
        // "None".
        if (reaction.PushMetres <= 0)
            pushDirection = "None";
        else if (attack.IsCharge)
            pushDirection = "Attacker";

        // Uses Zone and not CoveredZone, because the attacker itself moves along the path of a
        // charge. The height is the diameter plus 2, so a radius of 1.5 gives 5.
        var colliders = attack.Zone.Discs.Select(disc =>
            Invariant(
                $"""
                <CapsuleCollider Centre="{disc.X:0.##} 1 {disc.Z:0.##}" Radius="{disc.Radius:0.##}"
                    Height="{disc.Radius * 2 + 2:0.##}" Sweeps="true" enabled="false" />
                """
            )
        );
        // PushMetres is reached by speed and time together: KnockDown has 1.2 metres, which gives
        // a speed of 7.5 for 0.16 seconds. Changing PushSeconds therefore changes the speed but
        // not the distance.
        return XElement.Parse(
            Invariant(
                $"""
                <object id="blow_{clip}">
                  <KQ_ColliderCtrl m_bIsWeapon="true" m_vColliderHost="#host" m_iHitAnimState="{reaction.State}"
                      m_vHitBlends="{reaction.Blend}" m_ePushDIR="{pushDirection}"
                      m_fPushVelocity="{reaction.PushMetres / PushSeconds:0.##}" m_fPushTime="{PushSeconds}"
                      m_vTargetHitFXs="Prefabs/FX/{reaction.Effect}" />
                  {string.Concat(colliders)}
                </object>
                """
            )
        );
    }

    private static XElement CreateEffect(Attack attack, float seconds)
    {
        // When the attack is over, its last particles and its sound still need this time to end.
        const float particleSeconds = 0.8f;
        const float soundSeconds = 1.3f;
        float lifetime = seconds + (attack.Sound == null ? particleSeconds : soundSeconds);
        // For a charge, the layers cover the whole path. With a reach of 1.5, a first circle of
        // radius 1 and 4 metres of travel, that is a strip 5.5 metres long and 2 wide.
        var layers = attack.Layers.Select(createXml => createXml(attack.CoveredZone, attack.Tint, seconds));
        var effect = XElement.Parse(
            Invariant(
                $"""
                <use template="Prefabs/FX/Bases/passing">
                  <change of="#life" m_fTime="{lifetime:0.##}" />
                  {string.Concat(layers)}
                </use>
                """
            )
        );

        // Scale the particles with the attacker, because a large attacker also hits a larger area.
        foreach (var particles in effect.Descendants("particles"))
            particles.SetAttributeValue("scales", true);
        if (attack.Sound != null)
            effect.Add(new XElement("SoundSource", new XAttribute("clip", attack.Sound), new XAttribute("range", 17)));
        // Tint is a record, so this compares the two colours: a new Tint with the colours of Steel
        // counts as Steel.
        if (attack.Tint != Tint.Steel)
            effect.Add(new XElement("ElementColours"));
        if (attack.CameraShakeDegrees > 0)
            effect.Add(new XElement("CameraShake", new XAttribute("Degrees", attack.CameraShakeDegrees)));
        return effect;
    }

    private void AddProjectile(Motion motion, Attack attack, string projectile)
    {
        Projectiles.Add(projectile);

        // Don't let the projectile play the sound, because the sound would stop as soon as the projectile hits
        // something.
        if (attack.Sound != null)
            motion.PlaySound(motion.HitWindows[0].From, attack.Sound);
        // Shoots one projectile at the start of each window, whatever HitCount says. The sound
        // above plays only once, with the first.
        foreach (var (time, _) in motion.HitWindows)
            motion.ShowEffect(time, projectile);
    }

    private void AddWarning(Motion motion, Attack attack, string effectPath, float hitTime)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(hitTime, MinWarningSeconds, $"the warning of {effectPath}");
        // The covered zone becomes the plain zone of a new attack that doesn't travel, so the path
        // of a charge is not added a second time. Tint and sound keep their defaults, and the mark
        // is therefore silent.
        var warning = new Attack(attack.CoveredZone, attack.Reaction, EffectLayers.Warning);
        Effects[$"{effectPath}_warning"] = CreateEffect(warning, hitTime + 0.05f);
        motion.ShowEffect(0, $"{effectPath}_warning");
    }

    private static void AddTravel(Motion motion, Attack attack, float start, float end)
    {
        const float stepSeconds = 0.14f;
        // A charge lasts from the first window to the end of the last, so that the attacker hits
        // while running. A shorter step is over when the hit starts, unless the hit starts before
        // 0.14: then the step begins at 0 and runs on into it.
        if (attack.IsCharge)
            motion.Travel(start + 0.001f, attack.TravelMetres, end - start);
        else
            motion.Travel(Math.Max(0, start - stepSeconds), attack.TravelMetres, stepSeconds);
    }

    /// <summary>
    /// Creates an effect for each element. The game shows the effect that matches the element of the hero's skill.
    /// </summary>
    private void AddElementEffects(Motion motion, Attack attack, string effectPath, float time)
    {
        const float seconds = 0.4f;
        foreach (var (element, tint, sound, layer) in AncientElements)
        {
            // "with" makes a copy, so the layers of one element don't pile up on the next. Since
            // each element sets a sound, these effects live for 0.4 + 1.3 = 1.7 seconds.
            var elementAttack = attack with { Tint = tint, Sound = sound, Layers = [.. attack.Layers, layer] };
            Effects[$"{effectPath}_{element}"] = CreateEffect(elementAttack, seconds);
        }

        // These paths must be built in the same way as the keys in the loop above, or the control
        // would list effects that don't exist.
        var elementEffects = AncientElements.Select(element => $"Prefabs/FX/{effectPath}_{element.Name}");
        Effects[effectPath] = XElement.Parse(
            $"""
            <object>
              <KQ_AncientElementalCtrl m_vAncinetFXs="{string.Join(' ', elementEffects)}" />
              <KQ_AncientAdditionalEffectCtrl m_vGroupOpenEffect="Prefabs/FX/fx_cast"
                  m_vAllOpenEffect="Prefabs/FX/fx_overforce" />
            </object>
            """
        );
        motion.Event(time, $"AncientExecFX(@Prefabs/FX/{effectPath})");
    }
}
