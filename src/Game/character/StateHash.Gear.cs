namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>What the hero wears in his current gear set.</summary>
    public void AddGear(KQ_CharacterDB? vHero)
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
            Add(vHero?.GetGearItem(ePart)?.a_lGUID ?? 0);
    }
}
