namespace Orvane.Game;

/// <summary>
/// One line of a sheet's chemistry: what an element gives to a stat, or with the element Count what the sets give to
/// it.
/// </summary>
public sealed record KQ_CharacterChemiUpDownData(
    KQ_ElementType a_eElementType,
    KQ_StatType a_eStatType,
    SheetRow a_vRow
)
{
    public int ValueOf(KQ_CharacterDB vDB) =>
        a_eElementType == KQ_ElementType.Count
            ? vDB.GetCharChemiSetSTAT(a_eStatType)
            : vDB.GetCharChemiElementSTAT(a_eStatType, a_eElementType);
}
