/*
 * Describes what fourteen attacks do where they land: three shots, ten entries that join a zone
 * and a hit reaction to effect layers, a tint and a sound, and one made by AncientAttack. It is
 * plain data without logic, and the static usings let entries name layers and reactions
 * unqualified. AttackMotions yields its fourteen motions in a matching order, from "attack" to
 * "skill_10".
 */
using static Orvane.Art.EffectLayers;
using static Orvane.Art.HitReaction;

namespace Orvane.Art.People;

internal sealed partial class Blade
{
    /// <summary>
    /// An entry names no motion, so only its position lines it up with AttackMotions: the eleventh,
    /// a strip reaching 7, stands beside the thrust of "skill_7", and AncientAttack beside the leap
    /// of "skill_9". Insert, remove or reorder entries in both places together. The third shot uses
    /// "with", which copies the attack and replaces only its sound. Each read of the property
    /// builds a new array.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            Attack.Shoot("shot_crescent"),
            Attack.Shoot("shot_crescent"),
            Attack.Shoot("shot_crescent_great") with
            {
                Sound = "cast",
            },
            new(
                Zone.Cone(firstCentre: 1.2f, reach: 6, nearWidth: 2.2f, farWidth: 3.6f),
                Reaction: KnockDown,
                Shock,
                Waves
            )
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                CameraShakeDegrees = 0.7f,
            },
            new(Zone.Ahead(distance: 2.8f, radius: 2.4f), Reaction: Launch, Whirl, Geyser)
            {
                Tint = Tint.Wind,
                Sound = "skill_whirl",
            },
            new(Zone.Around(4.9f), Reaction: Stun, Shock, Spikes)
            {
                Tint = Tint.Ice,
                Sound = "cast_ice",
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Ahead(distance: 3, radius: 2.9f), Reaction: KnockDown, Hail, Shock, Rubble)
            {
                Tint = Tint.Gold,
                Sound = "skill_slam",
                CameraShakeDegrees = 1.2f,
            },
            new(Zone.Ahead(distance: 2.8f, radius: 2.4f), Reaction: Launch, Rune, Flames, Geyser)
            {
                Tint = Tint.Fire,
                Sound = "cast_fire",
                CameraShakeDegrees = 0.6f,
            },
            new(Zone.Ahead(distance: 2.6f, radius: 2.8f), Reaction: Stun, Rune, Bolts)
            {
                Tint = Tint.Thunder,
                Sound = "cast_thunder",
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Ahead(distance: 3.2f, radius: 2.8f), Reaction: Finish, Rune, Shock, Geyser)
            {
                Tint = Tint.Azure,
                Sound = "cast",
                CameraShakeDegrees = 0.7f,
            },
            new(Zone.Strip(reach: 7, width: 2), Reaction: Finish, Rush, Waves)
            {
                Tint = Tint.Gold,
                Sound = "skill_dash",
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Ahead(distance: 2.8f, radius: 2.5f), Reaction: Finish, Vortex, Shock)
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                CameraShakeDegrees = 0.6f,
            },
            AncientAttack(Geyser),
            new(Zone.Strip(reach: 5, width: 2.2f), Reaction: KnockDown, Rush, Waves, Rune)
            {
                Tint = Tint.Gold,
                Sound = "power_surge",
                CameraShakeDegrees = 0.7f,
            },
        ];
}
