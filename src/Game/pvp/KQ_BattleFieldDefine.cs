namespace Orvane.Game;

/// <summary>The ratings that may enter the battlefield with this id, and when its damage rises.</summary>
[ChartRow(KQ_ChartType.BattleFieldDefine)]
public class KQ_BattleFieldDefine : KQ_ChartData
{
    public const int kCOUNT = 2;

    public int[] a_iDmgIncreaseTIMEs { get; private set; } = new int[kCOUNT];
    public float[] a_fDmgIncreaseRATEs { get; private set; } = new float[kCOUNT];

    public KQ_ItemGradeType a_eMinGrade { get; private set; }
    public KQ_ItemGradeType a_eMaxGrade { get; private set; }
    public int a_iMinLevel { get; private set; }
    public int a_iMaxLevel { get; private set; }

    /// <summary>The hardest field has no upper bound. On the others, grade and level are each held against their own.</summary>
    public bool IsJOIN(KQ_Difficulty eDifficulty, KQ_ItemGradeType eGrade, int iLevel) => eGrade >= a_eMinGrade && eDifficulty switch
    {
        KQ_Difficulty.hard => true,
        KQ_Difficulty.easy or KQ_Difficulty.normal => eGrade <= a_eMaxGrade && iLevel >= a_iMinLevel && iLevel <= a_iMaxLevel,
        _ => false,
    };

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eMinGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vData, "btMinGrade");
        a_eMaxGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vData, "btMaxGrade");
        a_iMinLevel = KQ_JSONCtrl.GetINT(vData, "iMinLevel");
        a_iMaxLevel = KQ_JSONCtrl.GetINT(vData, "iMaxLevel");
        a_iDmgIncreaseTIMEs = ReadInts(vData, "iDmgIncreaseTime", kCOUNT);
        a_fDmgIncreaseRATEs = ReadFloats(vData, "fDmgIncreaseRate", kCOUNT);
    }
}
