namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>Adds the items that the hero has equipped in the current gear set.</summary>
    public void AddGear(KQ_CharacterDB? vHero)
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
            Add(vHero?.GetGearItem(ePart)?.a_lGUID ?? 0);
    }
}
