using System.Xml.Linq;
using static System.FormattableString;

namespace Orvane.Art;

/// <summary>
/// Creates the parts of an attack that the game needs: colliders, effect templates, and the events in the animation
/// clip that switch them on.
/// </summary>
public sealed class AttackBuilder(string figure)
{
    /// <summary>How long a hit pushes its target back, in seconds.</summary>
    private const float PushSeconds = 0.16f;

    /// <summary>
    /// Shortest time in seconds between the warning on the ground and the hit. Players need this time to leave the
    /// marked area.
    /// </summary>
    private const float MinWarningSeconds = 0.7f;

    /// <summary>
    /// Shortest pause between two hits of the same clip, in seconds. The collider has to be off for at least one frame,
    /// because it hits each target only once while it is on.
    /// </summary>
    private const float MinSecondsBetweenHits = 0.07f;

    private static readonly (string Name, Tint Tint, string Sound, EffectLayer Layer)[] AncientElements =
    [
        ("fire", Tint.Fire, "cast_fire", EffectLayers.Flames),
        ("ice", Tint.Ice, "cast_ice", EffectLayers.Spikes),
        ("thunder", Tint.Thunder, "cast_thunder", EffectLayers.Bolts),
        ("poison", Tint.Poison, "cast_poison", EffectLayers.Flames),
        ("dark", Tint.Dark, "cast_dark", EffectLayers.Vortex),
    ];

    /// <summary>
    /// Colliders of all attacks. Events such as "EnableWeapon(0)" refer to them by their index in this list.
    /// </summary>
    public List<XElement> Weapons { get; } = [];

    /// <summary>The effect templates of all attacks. Each key is the path of a template below Prefabs/FX.</summary>
    public OrderedDictionary<string, XElement> Effects { get; } = [];

    /// <summary>Names of all projectiles that the figure shoots. They are templates in Prefabs/FX.</summary>
    public SortedSet<string> Projectiles { get; } = new(StringComparer.Ordinal);

    /// <summary>
    /// Adds the events of an attack to its animation clip, and creates its collider and effects. Returns the same clip.
    /// </summary>
    public Motion AddAttack(Motion motion, Attack attack)
    {
        if (attack.Projectile != null)
        {
            AddProjectile(motion, attack, attack.Projectile);
            return motion;
        }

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

        float secondsPerHit = (end - start + MinSecondsBetweenHits) / attack.HitCount;
        for (int hit = 0; hit < attack.HitCount; hit++)
        {
            motion.Event(start + hit * secondsPerHit, $"EnableWeapon({Weapons.Count})");
            motion.Event(start + (hit + 1) * secondsPerHit - MinSecondsBetweenHits, "DisableWeapon()");
        }
        Weapons.Add(CreateWeapon(motion.Name, attack));
        return motion;
    }

    /// <summary>Creates the collider of an attack, with the reaction of the targets that it hits.</summary>
    private static XElement CreateWeapon(string clip, Attack attack)
    {
        var reaction = attack.Reaction;
        string pushDirection = "Radiate";
        if (reaction.PushMetres <= 0)
            pushDirection = "None";
        else if (attack.IsCharge)
            pushDirection = "Attacker";

        var colliders = attack.Zone.Discs.Select(disc =>
            Invariant(
                $"""
                <CapsuleCollider Centre="{disc.X:0.##} 1 {disc.Z:0.##}" Radius="{disc.Radius:0.##}"
                    Height="{disc.Radius * 2 + 2:0.##}" Sweeps="true" enabled="false" />
                """
            )
        );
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

    /// <summary>
    /// Creates the effect template of an attack. The effect shows all layers, plays the sound, and then deletes itself.
    /// </summary>
    private static XElement CreateEffect(Attack attack, float seconds)
    {
        float lifetime = seconds + (attack.Sound == null ? 0.8f : 1.3f);
        var layers = attack.Layers.Select(layer => layer(attack.CoveredZone, attack.Tint, seconds));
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

        // The attacks of larger units have a longer reach, so the effects must scale with the unit.
        foreach (var particles in effect.Descendants("particles"))
            particles.SetAttributeValue("scales", true);
        if (attack.Sound != null)
            effect.Add(new XElement("SoundSource", new XAttribute("clip", attack.Sound), new XAttribute("range", 45)));
        if (attack.Tint != Tint.Steel)
            effect.Add(new XElement("ElementColours"));
        if (attack.CameraShakeDegrees > 0)
            effect.Add(new XElement("CameraShake", new XAttribute("Degrees", attack.CameraShakeDegrees)));
        return effect;
    }

    private void AddProjectile(Motion motion, Attack attack, string projectile)
    {
        Projectiles.Add(projectile);

        // The clip plays the sound. If the projectile played it, the sound would stop when the projectile hits
        // something.
        if (attack.Sound != null)
            motion.PlaySound(motion.HitWindows[0].From, attack.Sound);
        foreach (var (time, _) in motion.HitWindows)
            motion.ShowEffect(time, projectile);
    }

    /// <summary>Shows a warning on the ground from the beginning of the clip until the hit.</summary>
    private void AddWarning(Motion motion, Attack attack, string effectPath, float hitTime)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(hitTime, MinWarningSeconds, $"the warning of {effectPath}");
        var warning = new Attack(attack.CoveredZone, attack.Reaction, EffectLayers.Warning);
        Effects[$"{effectPath}_warning"] = CreateEffect(warning, hitTime + 0.05f);
        motion.ShowEffect(0, $"{effectPath}_warning");
    }

    /// <summary>
    /// Moves the figure forwards: during the whole hit if the attack is a charge, and otherwise just before the hit.
    /// </summary>
    private static void AddTravel(Motion motion, Attack attack, float start, float end)
    {
        const float stepSeconds = 0.14f;
        if (attack.IsCharge)
            motion.Travel(start + 0.001f, attack.TravelMetres, end - start);
        else
            motion.Travel(Math.Max(0, start - stepSeconds), attack.TravelMetres, stepSeconds);
    }

    /// <summary>
    /// Creates the effects of an ancient skill: one for each element, such as fire or ice. The game shows the one that
    /// matches the element of the hero's skill.
    /// </summary>
    private void AddElementEffects(Motion motion, Attack attack, string effectPath, float time)
    {
        const float seconds = 0.4f;
        foreach (var (element, tint, sound, layer) in AncientElements)
        {
            var elementAttack = attack with { Tint = tint, Sound = sound, Layers = [.. attack.Layers, layer] };
            Effects[$"{effectPath}_{element}"] = CreateEffect(elementAttack, seconds);
        }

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
