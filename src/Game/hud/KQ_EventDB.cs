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

/// <summary>Temporary bonus that the server has announced.</summary>
public class KQ_EventDB(int iID, KQ_EventType eType, byte btTarget, int iValue, double dDuration)
{
    public int a_iID => iID;

    public KQ_EventType a_eType => eType;

    /// <summary>Bit mask of stage types to which the bonus applies: see <see cref="StageMode.BonusTarget"/>.</summary>
    public byte a_btTarget => btTarget;

    /// <summary>Bonus in percent.</summary>
    public int a_iValue => iValue;

    /// <summary>Duration in whole seconds.</summary>
    public long a_lRemainSecEnd => (long)dDuration;

    /// <summary>Seconds since the announcement.</summary>
    /// <remarks>Must be a double. After a few days, a float would be too coarse to add the time of a frame.</remarks>
    public double a_fTimer { get; set; }

    /// <summary>Returns whether the bonus applies to the current stage.</summary>
    public bool IsEvent()
    {
        var vStage = KQ_EventMGR.CurrentStage;
        return vStage != null && IsEvent(vStage.a_eType);
    }

    /// <summary>Returns whether the bonus applies to the given type of stage.</summary>
    public bool IsEvent(KQ_StageType eStage)
    {
        var vMode = StageMode.Get(eStage);
        var bIsTarget = (btTarget & vMode.BonusTarget) != 0;
        if (!bIsTarget || !vMode.CanUse(eType))
            return false;

        // The stone bonus skips a guild war mode while the other guild war is being held.
        var bIsPausedWar = vMode is WarMode { AllowsStoneBonus: false };
        return eType != KQ_EventType.hottime_advancestone || !bIsPausedWar;
    }
}
