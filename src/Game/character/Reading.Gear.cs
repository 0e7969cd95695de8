namespace Orvane.Game;

public partial struct Reading
{
    /// <summary>What the hero wears in his current gear set.</summary>
    public void Gear(KQ_CharacterDB? vHero)
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
            Add(vHero?.GetGearItem(ePart)?.a_lGUID ?? 0);
    }
}
