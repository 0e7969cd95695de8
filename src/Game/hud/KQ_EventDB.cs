namespace Orvane.Game;

public enum KQ_EventType
{
    goldboost_free = 1,
    expboost_free = 2,
    itemboost_free = 3,
    hottime_goldboost = 101,
    hottime_expboost = 102,
    hottime_itemboost = 103,
    hottime_itemgraderate = 104,
    hottime_advancestone = 110,
}

/// <summary>A bonus that the servers grant for a while.</summary>
public class KQ_EventDB(int iID, KQ_EventType eType, byte btTarget, int iValue, double dDuration)
{
    public int a_iID => iID;

    public KQ_EventType a_eType => eType;

    /// <summary>One bit for each of the three kinds of stage that its type can apply to.</summary>
    public byte a_btTarget => btTarget;

    /// <summary>The bonus in percent.</summary>
    public int a_iValue => iValue;

    /// <summary>How many seconds it lasts.</summary>
    public long a_lRemainSecEnd => (long)dDuration;

    /// <summary>The seconds since it was announced. A float would stop counting frames within days.</summary>
    public double a_fTimer { get; set; }

    /// <summary>Whether it applies to the current stage.</summary>
    public bool IsEvent() => KQ_EventMGR.CurrentStage is { } vStage && IsEvent(vStage.a_eType);

    public bool IsEvent(KQ_StageType eStage) => StageMode.Of(eStage) is var vMode
        && vMode.CanUse(eType) && (eType != KQ_EventType.hottime_advancestone || vMode is not WarMode { RaisesStones: false })
        && (btTarget & vMode.BonusTarget) != 0;
}
