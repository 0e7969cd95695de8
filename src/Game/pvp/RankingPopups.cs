namespace Orvane.Game;

// What every screen asks of the rankings' popups. A class stays abstract until its popup and template are built.

public enum KQ_TotalRankMainCategory
{
    Character = 0,
    Equipment = 1,
    Guild = 2,
    Mercenary = 3,
}

/// <summary>All rankings in one window.</summary>
public abstract partial class KQ_TotalRankingCtrl : KQ_SimpleComp
{
    public abstract void InitCtrl();

    public abstract void InitCtrl(KQ_TotalRankMainCategory eCategory, int iIndex);

    public abstract void TryResetGuildRanking();

    public virtual void RankMercenaryResult(tagRANKINGINFO vMYINFO, float fRefreshTime, tagRANKINGINFO[] vRANKINGINFOs) { }
}

/// <summary>Explains the statues of the best players.</summary>
public abstract partial class KQ_SculptureExplanCtrl : KQ_Component
{
    public abstract void ResetSculptureExplan(Callback? vDelegate);
}
