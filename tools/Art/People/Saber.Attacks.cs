/*
 * Lists the attacks of this fighter as data: where a blow lands, how the victim reacts, which
 * effect layers are drawn, and settings such as colour, sound and distance travelled. The layers
 * and reactions come from the two static imports, so they appear here without a class name.
 * AncientAttack supplies one entry ready-made, and only its layer is chosen here.
 */
using static Orvane.Art.EffectLayers;
using static Orvane.Art.HitReaction;

namespace Orvane.Art.People;

internal sealed partial class Saber
{
    /// <summary>
    /// The array is built anew on each read, so changing a copy has no lasting effect. Paired
    /// slashes mirror each other about the vertical, as their angles add up to 180: 24 and 156, 28
    /// and 152, 50 and 130; the rising pair, -65 and -115, adds up to -180. Attacks that travel
    /// far, 4.5 and 3 metres, have a small zone just 0.4 metres ahead, while the whirls that stay
    /// in place reach 3.2 metres around. Where HitCount is 3, one attack strikes several times.
    /// Settings left out keep the defaults of Attack, so the first two entries name no sound or
    /// camera shake.
    /// </summary>
    protected override Attack[] Attacks =>
        [
            new(Zone.Arc(2.2f), Flinch, Slash(24)) { Tint = Tint.Azure, TravelMetres = 0.3f },
            new(Zone.Arc(2.2f), Flinch, Slash(156)) { Tint = Tint.Azure, TravelMetres = 0.3f },
            new(Zone.Arc(2.5f), Reaction: Shove, Slash(28), Slash(152))
            {
                Tint = Tint.Wind,
                TravelMetres = 0.5f,
                CameraShakeDegrees = 0.25f,
            },
            new(Zone.Around(3.2f), Reaction: KnockDown, Whirl, Dust)
            {
                Tint = Tint.Azure,
                Sound = "skill_whirl",
                CameraShakeDegrees = 0.4f,
            },
            new(Zone.Ahead(distance: 1.6f, radius: 1.7f), Reaction: Launch, Slash(-65), Slash(-115), Geyser)
            {
                Tint = Tint.Wind,
                Sound = "skill_dash",
                TravelMetres = 0.4f,
            },
            new(Zone.Strip(reach: 3.8f, width: 1.8f), Reaction: Stun, Rush, Waves)
            {
                Tint = Tint.Gold,
                Sound = "hit_thunder",
                TravelMetres = 0.5f,
            },
            new(Zone.Ahead(distance: 1.6f, radius: 2.2f), Reaction: KnockDown, Slash(50), Slash(130), Shock, Rubble)
            {
                Tint = Tint.Azure,
                Sound = "skill_slam",
                CameraShakeDegrees = 1,
            },
            new(Zone.Around(3.2f), Reaction: Launch, Whirl, Geyser)
            {
                Tint = Tint.Wind,
                Sound = "skill_whirl",
                HitCount = 3,
            },
            new(Zone.Ahead(distance: 0.4f, radius: 1.4f), Reaction: Stun, Rush, Bolts)
            {
                Tint = Tint.Ice,
                Sound = "skill_dash",
                TravelMetres = 4.5f,
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Ahead(distance: 1.5f, radius: 1.8f), Reaction: Finish, Rush, Shock)
            {
                Tint = Tint.Blood,
                Sound = "hit_block",
                TravelMetres = 1,
                CameraShakeDegrees = 0.7f,
            },
            new(Zone.Ahead(distance: 1.2f, radius: 2.2f), Reaction: Finish, Whirl, Hail)
            {
                Tint = Tint.Wind,
                Sound = "skill_whirl",
                TravelMetres = 0.6f,
                CameraShakeDegrees = 0.5f,
            },
            new(Zone.Ahead(distance: 0.4f, radius: 1.4f), Reaction: Finish, Rush, Geyser)
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                TravelMetres = 3,
            },
            AncientAttack(Whirl),
            new(
                Zone.Arc(3.2f),
                Reaction: KnockDown,
                Slash(20, edge: Tint.Edge),
                Slash(90, edge: Tint.Edge),
                Slash(160, edge: Tint.Edge),
                Rune
            )
            {
                Tint = Tint.Gold,
                Sound = "power_flurry",
                TravelMetres = 0.5f,
                HitCount = 3,
                CameraShakeDegrees = 0.6f,
            },
        ];
}
