/*
 * Lists the blows of a sword fighter as data: the area a blow reaches, how those it hits react and
 * which effect layers it shows, with optional tint, sound, travel, camera shake and number of
 * hits. The entries line up by position with the motions from AttackMotions: both lists hold
 * fourteen, the three plain attacks first and the skills after them. To keep this pairing, insert,
 * move or remove entries in both. The static usings count for this file alone.
 */
using static Orvane.Art.EffectLayers;
using static Orvane.Art.HitReaction;

namespace Orvane.Art.People;

internal sealed partial class Burster
{
    /// <summary>
    /// Each read builds a new array. The first number of Slash goes with the path of the sword: 12
    /// for "attack", 165 for "attack_1", which swings back the other way, and 75 for the downward
    /// cut of "attack_2". HitCount is 2 in the eighth entry because "skill_4" makes two turns.
    /// AncientAttack takes the thirteenth place, that of "skill_9".
    /// </summary>
    protected override Attack[] Attacks =>
        [
            new(Zone.Arc(2.6f), Flinch, Slash(12)) { Tint = Tint.Amber, TravelMetres = 0.3f },
            new(Zone.Arc(2.6f), Flinch, Slash(165)) { Tint = Tint.Amber, TravelMetres = 0.3f },
            new(Zone.Ahead(distance: 1.5f, radius: 1.5f), Reaction: Shove, Slash(75), Shock, Dust)
            {
                Tint = Tint.Amber,
                TravelMetres = 0.45f,
                CameraShakeDegrees = 0.35f,
            },
            new(
                Zone.Cone(firstCentre: 1.1f, reach: 5.4f, nearWidth: 2.4f, farWidth: 3),
                Reaction: KnockDown,
                Shock,
                Rubble
            )
            {
                Tint = Tint.Amber,
                Sound = "skill_slam",
                CameraShakeDegrees = 0.9f,
            },
            new(Zone.Ahead(distance: 1.8f, radius: 1.9f), Reaction: Launch, Slash(-70, edge: Tint.Edge), Geyser, Shock)
            {
                Tint = Tint.Gold,
                Sound = "skill_dash",
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Around(3.8f), Reaction: Stun, Waves, Dust)
            {
                Tint = Tint.Gold,
                Sound = "ogre_attack",
                CameraShakeDegrees = 0.7f,
            },
            new(Zone.Ahead(distance: 0.8f, radius: 3.4f), Reaction: KnockDown, Shock, Rubble, Flames)
            {
                Tint = Tint.Fire,
                Sound = "skill_slam",
                TravelMetres = 0.8f,
                CameraShakeDegrees = 1.4f,
            },
            new(Zone.Around(3.6f), Reaction: Launch, Whirl, Dust)
            {
                Tint = Tint.Amber,
                Sound = "skill_whirl",
                HitCount = 2,
            },
            new(Zone.Ahead(distance: 0.7f, radius: 1.3f), Reaction: Stun with { PushMetres = 2.4f }, Rush, Dust)
            {
                // This blow goes with the shoulder ram of "skill_5": it travels farther than the
                // other entries written out here, but its radius is the smallest. The with
                // expression sets the push on a copy, so the plain Stun in the sixth entry keeps
                // its own value.
                Tint = Tint.Gold,
                Sound = "skill_dash",
                TravelMetres = 3,
            },
            new(Zone.Ahead(distance: 1.7f, radius: 2), Reaction: Finish, Shock, Spikes)
            {
                Tint = Tint.Blood,
                Sound = "skill_slam",
                TravelMetres = 1,
                CameraShakeDegrees = 0.9f,
            },
            new(Zone.Ahead(distance: 1.7f, radius: 2), Reaction: Finish, Slash(55, edge: Tint.Edge), Hail, Shock)
            {
                Tint = Tint.Gold,
                Sound = "skill_slam",
                TravelMetres = 0.6f,
                CameraShakeDegrees = 0.9f,
            },
            new(Zone.Strip(reach: 4.2f, width: 2), Reaction: Finish, Rush, Spikes)
            {
                Tint = Tint.Amber,
                Sound = "hit_block",
                TravelMetres = 0.5f,
                CameraShakeDegrees = 0.6f,
            },
            AncientAttack(Rubble),
            new(
                Zone.Ahead(distance: 1.7f, radius: 2.4f),
                Reaction: KnockDown,
                Slash(80, layers: 10, Tint.Edge),
                Rune,
                Geyser,
                Shock
            )
            {
                Tint = Tint.Gold,
                Sound = "power_blow",
                TravelMetres = 0.4f,
                CameraShakeDegrees = 1.1f,
            },
        ];
}
