/*
 * Gives the fourteen attacks as Blow values: three shots, ten blows with a zone, a reaction and
 * effect layers, and one made by Ancient. It holds data only, and its zones, reactions, tints and
 * sounds repeat those of Attacks entry by entry, with Jolt carrying the same numbers as
 * CameraShakeDegrees there.
 */
using static Orvane.Art.Flairs;
using static Orvane.Art.Impact;

namespace Orvane.Art.People;

internal sealed partial class Blade
{
    /// <summary>
    /// Neither list reads the other, so a changed radius or sound has to be entered in both to keep
    /// them equal. Order counts here too: the fourth blow, the cone, stands where AttackMotions has
    /// "skill". The wind blow sets no Jolt and keeps that property's default. The array is built
    /// anew on each read.
    /// </summary>
    protected override Blow[] Strikes =>
        [
            Blow.Shot("shot_crescent"),
            Blow.Shot("shot_crescent"),
            Blow.Shot("shot_crescent_great") with
            {
                Sound = "cast",
            },
            new(Zone.Cone(1.2f, 6, 2.2f, 3.6f), KnockDown, Shock, Waves)
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                Jolt = 0.7f,
            },
            new(Zone.Ahead(2.8f, 2.4f), Launch, Whirl, Geyser) { Tint = Tint.Wind, Sound = "skill_whirl" },
            new(Zone.Around(4.9f), Stun, Shock, Spikes)
            {
                Tint = Tint.Ice,
                Sound = "cast_ice",
                Jolt = 0.5f,
            },
            new(Zone.Ahead(3, 2.9f), KnockDown, Hail, Shock, Rubble)
            {
                Tint = Tint.Gold,
                Sound = "skill_slam",
                Jolt = 1.2f,
            },
            new(Zone.Ahead(2.8f, 2.4f), Launch, Rune, Flames, Geyser)
            {
                Tint = Tint.Fire,
                Sound = "cast_fire",
                Jolt = 0.6f,
            },
            new(Zone.Ahead(2.6f, 2.8f), Stun, Rune, Bolts)
            {
                Tint = Tint.Thunder,
                Sound = "cast_thunder",
                Jolt = 0.5f,
            },
            new(Zone.Ahead(3.2f, 2.8f), Finish, Rune, Shock, Geyser)
            {
                Tint = Tint.Azure,
                Sound = "cast",
                Jolt = 0.7f,
            },
            new(Zone.Lane(7, 2), Finish, Rush, Waves)
            {
                Tint = Tint.Gold,
                Sound = "skill_dash",
                Jolt = 0.5f,
            },
            new(Zone.Ahead(2.8f, 2.5f), Finish, Vortex, Shock)
            {
                Tint = Tint.Dark,
                Sound = "cast_dark",
                Jolt = 0.6f,
            },
            Ancient(Geyser),
            new(Zone.Lane(5, 2.2f), KnockDown, Rush, Waves, Rune)
            {
                Tint = Tint.Gold,
                Sound = "power_surge",
                Jolt = 0.7f,
            },
        ];
}
