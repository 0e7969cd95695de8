namespace Orvane.Game;

/// <summary>A row of the character sheet that shows what chemistry gives to a stat.</summary>
/// <param name="a_eElementType">
/// The element whose lines give the value, or <see cref="KQ_ElementType.Count"/> for the value of all set lines.
/// </param>
public sealed record KQ_CharacterChemiUpDownData(
    KQ_ElementType a_eElementType,
    KQ_StatType a_eStatType,
    SheetRow a_vRow
)
{
    /// <summary>Stands for the stats that item sets raise.</summary>
    public const KQ_ElementType NoElement = KQ_ElementType.Count;

    public int ValueOf(KQ_CharacterDB vDB) =>
        a_eElementType == NoElement
            ? vDB.GetCharChemiSetSTAT(a_eStatType)
            : vDB.GetCharChemiElementSTAT(a_eStatType, a_eElementType);
}
