namespace Orvane.Art.Monsters;

internal sealed class MonsterGroup : ArtGroup
{
    /// <summary>Made anew each time, since a monster is modelled once.</summary>
    public static Monster[] Kinds =>
        [
            new Goblin(),
            new GoblinArcher(),
            new Imp(),
            new Wolf(),
            new SkeletonSoldier(),
            new Spider(),
            new Wisp(),
            new Golem(),
            new Ogre(),
            new Lich(),
            new Drake(),
            new Imp
            {
                Guise = new(
                    "king_fire",
                    0xD8441C,
                    0xFFB020,
                    Tint.Fire,
                    Flairs.Flames,
                    Regalia.Crown,
                    Regalia.Horns,
                    Regalia.Wings
                ),
            },
            new Golem
            {
                Guise = new("king_ice", 0x7CB4E8, 0xB8F4FF, Tint.Ice, Flairs.Spikes, Regalia.Crown, Regalia.Spines),
            },
            new Wolf
            {
                Guise = new(
                    "king_thunder",
                    0x5850C8,
                    0xFFE040,
                    Tint.Thunder,
                    Flairs.Bolts,
                    Regalia.Antlers,
                    Regalia.Spines
                ),
            },
            new Spider
            {
                Guise = new("king_poison", 0x3C7830, 0xA0F020, Tint.Poison, Flairs.Geyser, Regalia.Crown, Regalia.Sacs),
            },
            new SkeletonSoldier
            {
                Guise = new("king_dark", 0x584078, 0xC050FF, Tint.Dark, Flairs.Vortex, Regalia.Halo, Regalia.Mantle),
            },
            new Ogre
            {
                Guise = new(
                    "raid_warlord",
                    0x98442C,
                    0xE02818,
                    Tint.Blood,
                    Flairs.Rubble,
                    Regalia.Horns,
                    Regalia.Banner
                ),
            },
            new Wisp
            {
                Guise = new("raid_eye", 0x4838A0, 0x9070FF, Tint.Thunder, Flairs.Bolts, Regalia.Halo, Regalia.Horns),
            },
            new Lich
            {
                Guise = new(
                    "raid_hierophant",
                    0xA8C0E0,
                    0x40C8FF,
                    Tint.Ice,
                    Flairs.Spikes,
                    Regalia.Antlers,
                    Regalia.Wings
                ),
            },
            new Drake
            {
                Guise = new("raid_wyrm", 0x3C2C60, 0xB040FF, Tint.Dark, Flairs.Flames, Regalia.Antlers, Regalia.Spines),
            },
            new Golem
            {
                Guise = new(
                    "field_arbiter",
                    0xA88848,
                    0xFFD060,
                    Tint.Amber,
                    Flairs.Rubble,
                    Regalia.Halo,
                    Regalia.Banner
                ),
            },
        ];

    public override string Name => "Monsters";

    public override void Make(ArtOutput output) => Parallel.ForEach(Kinds, monster => monster.Make().Write(output));
}
