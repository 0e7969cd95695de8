/*
 * Describes the fourteen blows of a sword fighter as a table of zones, reactions, effects and
 * optional settings. The rows follow the order of AttackMotions, so the fourth, a cone, belongs to
 * the leap "skill" and the twelfth, a lane, to the thrust of "skill_8". Moving a row breaks that
 * match unless the motion moves too.
 */
using static Orvane.Art.Flairs;
using static Orvane.Art.Impact;

namespace Orvane.Art.People;

internal sealed partial class Burster
{
    /// <summary>
    /// Zone arguments are positional, and a swap would still compile. Ahead takes the distance
    /// before the radius, so Ahead(0.8f, 3.4f) has a radius of 3.4 at a distance of 0.8. Cone takes
    /// first centre, reach, near width and far width. A setting that a row leaves out, such as Jolt
    /// for the whirl, keeps the default of Blow.
    /// </summary>
    protected override Blow[] Strikes =>
        [
            new(Zone.Arc(2.6f), Flinch, Slash(12)) { Tint = Tint.Amber, Travel = 0.3f },
            new(Zone.Arc(2.6f), Flinch, Slash(165)) { Tint = Tint.Amber, Travel = 0.3f },
            new(Zone.Ahead(1.5f, 1.5f), Shove, Slash(75), Shock, Dust)
            {
                Tint = Tint.Amber,
                Travel = 0.45f,
                Jolt = 0.35f,
            },
            new(Zone.Cone(1.1f, 5.4f, 2.4f, 3), KnockDown, Shock, Rubble)
            {
                Tint = Tint.Amber,
                Sound = "skill_slam",
                Jolt = 0.9f,
            },
            new(Zone.Ahead(1.8f, 1.9f), Launch, Slash(-70, edge: Tint.Edge), Geyser, Shock)
            {
                Tint = Tint.Gold,
                Sound = "skill_dash",
                Jolt = 0.5f,
            },
            new(Zone.Around(3.8f), Stun, Waves, Dust)
            {
                Tint = Tint.Gold,
                Sound = "ogre_attack",
                Jolt = 0.7f,
            },
            new(Zone.Ahead(0.8f, 3.4f), KnockDown, Shock, Rubble, Flames)
            {
                Tint = Tint.Fire,
                Sound = "skill_slam",
                Travel = 0.8f,
                Jolt = 1.4f,
            },
            new(Zone.Around(3.6f), Launch, Whirl, Dust)
            {
                Tint = Tint.Amber,
                Sound = "skill_whirl",
                Hits = 2,
            },
            new(Zone.Ahead(0.7f, 1.3f), Stun with { Metres = 2.4f }, Rush, Dust)
            {
                // Belongs to the ram of "skill_5", hence the largest Travel of the rows written
                // out here. Metres is changed on a copy of Stun, so the sixth row is unaffected.
                Tint = Tint.Gold,
                Sound = "skill_dash",
                Travel = 3,
            },
            new(Zone.Ahead(1.7f, 2), Finish, Shock, Spikes)
            {
                Tint = Tint.Blood,
                Sound = "skill_slam",
                Travel = 1,
                Jolt = 0.9f,
            },
            new(Zone.Ahead(1.7f, 2), Finish, Slash(55, edge: Tint.Edge), Hail, Shock)
            {
                Tint = Tint.Gold,
                Sound = "skill_slam",
                Travel = 0.6f,
                Jolt = 0.9f,
            },
            new(Zone.Lane(4.2f, 2), Finish, Rush, Spikes)
            {
                Tint = Tint.Amber,
                Sound = "hit_block",
                Travel = 0.5f,
                Jolt = 0.6f,
            },
            Ancient(Rubble),
            new(Zone.Ahead(1.7f, 2.4f), KnockDown, Slash(80, 10, Tint.Edge), Rune, Geyser, Shock)
            {
                Tint = Tint.Gold,
                Sound = "power_blow",
                Travel = 0.4f,
                Jolt = 1.1f,
            },
        ];
}
