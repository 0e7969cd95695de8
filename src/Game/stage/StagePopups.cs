namespace Orvane.Game;

// What every screen asks of the popups round a stage. A class stays abstract until its popup and template are built.

/// <summary>The rewards that a kind of stage gives.</summary>
public abstract partial class KQ_ContentsRewardPopupCtrl : KQ_SimpleComp
{
    public abstract void InitCtrl(KQ_StageType eType);
}

/// <summary>Chooses between the kinds of raid.</summary>
public abstract partial class KQ_RaidSelecterCtrl : KQ_SimpleComp;
