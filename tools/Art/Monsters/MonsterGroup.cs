namespace Orvane.Art.Monsters;

internal sealed class MonsterGroup : ArtGroup
{
    public override string Name => "Monsters";

    public override void Make(ArtOutput output)
    {
        Monster[] monsters =
        [
            new Goblin(), new GoblinArcher(), new Imp(), new Wolf(), new SkeletonSoldier(), new Spider(), new Wisp(), new Golem(),
            new Ogre(), new Lich(), new Drake(),
        ];
        Parallel.ForEach(monsters, monster => monster.Make().Write(output));
    }
}
