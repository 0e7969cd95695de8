namespace Orvane.Art.Monsters;

internal sealed class MonsterGroup : ArtGroup
{
    public override string Name => "Monsters";

    public static Monster[] CreateMonsters() =>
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
                BossLook = new(
                    "king_fire",
                    BodyColour: 0xD8441C,
                    GlowColour: 0xFFB020,
                    Tint: Tint.Fire,
                    StrongestAttackLayer: EffectLayers.Flames,
                    BossOrnament.Crown,
                    BossOrnament.Horns,
                    BossOrnament.Wings
                ),
            },
            new Golem
            {
                BossLook = new(
                    "king_ice",
                    BodyColour: 0x7CB4E8,
                    GlowColour: 0xB8F4FF,
                    Tint: Tint.Ice,
                    StrongestAttackLayer: EffectLayers.Spikes,
                    BossOrnament.Crown,
                    BossOrnament.Spines
                ),
            },
            new Wolf
            {
                BossLook = new(
                    "king_thunder",
                    BodyColour: 0x5850C8,
                    GlowColour: 0xFFE040,
                    Tint: Tint.Thunder,
                    StrongestAttackLayer: EffectLayers.Bolts,
                    BossOrnament.Antlers,
                    BossOrnament.Spines
                ),
            },
            new Spider
            {
                BossLook = new(
                    "king_poison",
                    BodyColour: 0x3C7830,
                    GlowColour: 0xA0F020,
                    Tint: Tint.Poison,
                    StrongestAttackLayer: EffectLayers.Geyser,
                    BossOrnament.Crown,
                    BossOrnament.Sacs
                ),
            },
            new SkeletonSoldier
            {
                BossLook = new(
                    "king_dark",
                    BodyColour: 0x584078,
                    GlowColour: 0xC050FF,
                    Tint: Tint.Dark,
                    StrongestAttackLayer: EffectLayers.Vortex,
                    BossOrnament.Halo,
                    BossOrnament.Mantle
                ),
            },
            new Ogre
            {
                BossLook = new(
                    "raid_warlord",
                    BodyColour: 0x98442C,
                    GlowColour: 0xE02818,
                    Tint: Tint.Blood,
                    StrongestAttackLayer: EffectLayers.Rubble,
                    BossOrnament.Horns,
                    BossOrnament.Banner
                ),
            },
            new Wisp
            {
                BossLook = new(
                    "raid_eye",
                    BodyColour: 0x4838A0,
                    GlowColour: 0x9070FF,
                    Tint: Tint.Thunder,
                    StrongestAttackLayer: EffectLayers.Bolts,
                    BossOrnament.Halo,
                    BossOrnament.Horns
                ),
            },
            new Lich
            {
                BossLook = new(
                    "raid_hierophant",
                    BodyColour: 0xA8C0E0,
                    GlowColour: 0x40C8FF,
                    Tint: Tint.Ice,
                    StrongestAttackLayer: EffectLayers.Spikes,
                    BossOrnament.Antlers,
                    BossOrnament.Wings
                ),
            },
            new Drake
            {
                BossLook = new(
                    "raid_wyrm",
                    BodyColour: 0x3C2C60,
                    GlowColour: 0xB040FF,
                    Tint: Tint.Dark,
                    StrongestAttackLayer: EffectLayers.Flames,
                    BossOrnament.Antlers,
                    BossOrnament.Spines
                ),
            },
            new Golem
            {
                BossLook = new(
                    "field_arbiter",
                    BodyColour: 0xA88848,
                    GlowColour: 0xFFD060,
                    Tint: Tint.Amber,
                    StrongestAttackLayer: EffectLayers.Rubble,
                    BossOrnament.Halo,
                    BossOrnament.Banner
                ),
            },
        ];

    public override void Generate(ArtOutput output) =>
        Parallel.ForEach(CreateMonsters(), monster => monster.CreateFigure().Write(output));
}
