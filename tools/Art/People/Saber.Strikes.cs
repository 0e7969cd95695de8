/*
 * Lists what each attack does when it lands: the area it covers, the reaction of those hit, and
 * the flairs, tint, sound and movement that go with it. The flairs and reactions come from the
 * static imports, and properties left out of an initialiser keep the defaults of Blow. Entries are
 * matched to attacks by their place in the list.
 */
using static Orvane.Art.Flairs;
using static Orvane.Art.Impact;

namespace Orvane.Art.People;

internal sealed partial class Saber
{
    /// <summary>
    /// The order follows AttackMotions: three basic attacks, then "skill" to "skill_10". The eighth
    /// blow, for instance, has Hits = 3 and goes with the three turns of "skill_4". Paired slashes
    /// mirror each other around 90, such as 28 and 152 or 50 and 130, so change both together.
    /// Ancient supplies a complete blow from just its flair. The array is rebuilt on each read, so
    /// changing a returned element has no lasting effect.
    /// </summary>
    protected override Blow[] Strikes =>
        [
            new(Zone.Arc(2.2f), Flinch, Slash(24)) { Tint = Tint.Azure, Travel = 0.3f },
            new(Zone.Arc(2.2f), Flinch, Slash(156)) { Tint = Tint.Azure, Travel = 0.3f },
            new(Zone.Arc(2.5f), Shove, Slash(28), Slash(152))
            {
                Tint = Tint.Wind,
                Travel = 0.5f,
                Jolt = 0.25f,
            },
            new(Zone.Around(3.2f), KnockDown, Whirl, Dust)
            {
                Tint = Tint.Azure,
                Sound = "skill_whirl",
                Jolt = 0.4f,
            },
            new(Zone.Ahead(1.6f, 1.7f), Launch, Slash(-65), Slash(-115), Geyser)
            {
                Tint = Tint.Wind,
                Sound = "skill_dash",
                Travel = 0.4f,
            },
            new(Zone.Lane(3.8f, 1.8f), Stun, Rush, Waves)
            {
                Tint = Tint.Gold,
                Sound = "hit_thunder",
                Travel = 0.5f,
            },
            new(Zone.Ahead(1.6f, 2.2f), KnockDown, Slash(50), Slash(130), Shock, Rubble)
            {
                Tint = Tint.Azure,
                Sound = "skill_slam",
                Jolt = 1,
            },
            new(Zone.Around(3.2f), Launch, Whirl, Geyser)
            {
                Tint = Tint.Wind,
                Sound = "skill_whirl",
                Hits = 3,
            },
            new(Zone.Ahead(0.4f, 1.4f), Stun, Rush, Bolts)
            {
                Tint = Tint.Ice,
                Sound = "skill_dash",
                Travel = 4.5f,
                Jolt = 0.5f,
            },
            new(Zone.Ahead(1.5f, 1.8f), Finish, Rush, Shock)
            {
                Tint = Tint.Blood,
                Sound = "hit_block",
                Travel = 1,
                Jolt = 0.7f,
            },
            new(Zone.Ahead(1.2f, 2.2f), Finish, Whirl, Hail)
            {
                Tint = Tint.Wind,
                Sound = "skill_whirl",
                Travel = 0.6f,
                Jolt = 0.5f,
            },
            new(Zone.Ahead(0.4f, 1.4f), Finish, Rush, Geyser)
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                Travel = 3,
            },
            Ancient(Whirl),
            new(
                Zone.Arc(3.2f),
                KnockDown,
                Slash(20, edge: Tint.Edge),
                Slash(90, edge: Tint.Edge),
                Slash(160, edge: Tint.Edge),
                Rune
            )
            {
                Tint = Tint.Gold,
                Sound = "power_flurry",
                Travel = 0.5f,
                Hits = 3,
                Jolt = 0.6f,
            },
        ];
}
