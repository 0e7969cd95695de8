/*
 * Ties a hero class to a prefab name, one pair per table row.
 */
namespace Orvane.Game;

/// <summary>The effect of a class's normal attack.</summary>
[ChartRow(KQ_ChartType.FX)]
public partial class KQ_FXData : KQ_ChartData
{
    /// <summary>
    /// The value doubles as the class row's id, so KQ_ClassData.GetClassData accepts it directly.
    /// </summary>
    [Column("classID")]
    private KQ_ClassType m_eClassType;

    [Column("strPrefabName")]
    private string? m_strPrefabsName;

    public KQ_ClassType a_eClassType => m_eClassType;
    public string? a_strPrefabsName => m_strPrefabsName;
}
