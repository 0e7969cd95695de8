namespace Orvane.Game;

// What every screen asks of the mercenaries' popups. A class stays abstract until its popup and template are built.

/// <summary>Registers the character as a mercenary.</summary>
public abstract partial class KQ_MercenaryRegisterMenuCtrl : KQ_SimpleComp
{
    /// <summary>False when there is nothing to show.</summary>
    public abstract bool ResetCTRL();

    public const byte Nobody = 255;

    public virtual void ResetWeekInfoData(int iRanking, tagRANKINGINFO vRanking, float fPercent, int iSecond, int iWeekPoint) { }

    public virtual void ResetTotalInfoData(int iRanking) { }
}

/// <summary>Ends the character's service as a mercenary.</summary>
public abstract partial class KQ_MercenaryExitMenuCtrl : KQ_SimpleComp;

/// <summary>What a run as a mercenary has brought.</summary>
public abstract partial class KQ_MercenaryResultCtrl : KQ_SimpleComp;

/// <summary>The training minigame.</summary>
public abstract partial class KQ_MiniGameCtrl : KQ_Component
{
    public bool a_bHasPlayed { get; protected set; }

    public abstract void ResetCTRL();

    public abstract void DoStop(bool bClear);
}
