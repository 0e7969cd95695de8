namespace Orvane.Art.Monsters;

internal sealed class MonsterGroup : ArtGroup
{
    public override string Name => "Monsters";

    public override void Make(ArtOutput output)
    {
        Monster[] monsters = [new Goblin(), new GoblinArcher(), new Wolf(), new SkeletonSoldier()];
        Parallel.ForEach(monsters, monster => monster.Make().Write(output));
    }
}
