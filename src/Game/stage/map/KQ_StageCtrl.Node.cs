namespace Orvane.Game;

// The stage as a node of the world map.
public partial class KQ_StageCtrl
{
    /// <summary>The stars, the one for the best grade first.</summary>
    public SceneObject?[]? m_vClearRankingMarkSet;

    /// <summary>Shown once the stage is cleared.</summary>
    public SceneObject? m_vClearDot;

    /// <summary>The hero's marker, at the stage that is open and not yet cleared.</summary>
    public SceneObject? m_vHere;

    public Sprite? m_vPortrait;
    public KQ_GameObjCtrl? m_vLock;

    /// <summary>Runs from the choice of the stage to <see cref="DoSTAGE"/>.</summary>
    public KQ_TimerCtrl? m_vTimerCtrl;

    public KQ_StageDB? Record => Account.GetCharacterDB()?.GetStageDB(a_iStageID);

    public bool IsLocked => m_vLock.OrNull()?.Owner.Active == true;

    /// <summary>Open, and not yet cleared.</summary>
    public bool IsNext => !IsLocked && Record?.IsCleared == false;

    public void ResetStarSet()
    {
        var vAccount = Account;
        if (Record is not { a_vStageData: { } vStage } vRecord)
            return;

        EntryAdditionalReward(vRecord.a_eExtraRewardSTATE, vStage);
        vRecord.ShowStars(m_vClearRankingMarkSet);
        m_vClearDot.OrNull()?.SetActive(vRecord.IsCleared);
        SetButtonLock(vStage.a_vRequired != null && !vAccount.GetCharacterDB()!.HasCleared(vStage.a_vRequired));
        m_vHere.OrNull()?.SetActive(IsNext);
        m_vPortrait.OrNull()?.SpriteName = KQ_UIBase.GetClassSprite((KQ_ClassType)(vAccount.a_btSlotIndex + 1));
        Owner.Get<Tooltip>().OrNull()?.Text = vStage.a_strNameKey ?? "";
    }

    public void EntryAdditionalReward(KQ_ExtraRewardSTATE eRewardSTATE, KQ_StageData vStageDATA)
    {
        if (eRewardSTATE == KQ_ExtraRewardSTATE.none && vStageDATA.a_vExtraRewardDATA != null)
        {
            CurrentScreen
                ?.AddItem<KQ_ExtraRewardCtrl>(KQ_Constant.m_strSpecialRewardUI, Owner)
                .OrNull()
                ?.ResetCTRL(eRewardSTATE, vStageDATA);
        }
    }

    public void SetButtonLock(bool bLock) => m_vLock.OrNull()?.EnableObject(bLock);

    public virtual void SaveAccountAndLoadScene()
    {
        if (ResetLoader())
            a_vLoader!.SaveAccountAndLoadScene();
    }

    /// <summary>Chooses the stage: the map closes in on it, and then its window opens.</summary>
    public virtual void DoDisableStageBtnSet()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = a_iStageID;
        vScreen.OnDisableUICamera();
        (vScreen as KQ_StageUI).OrNull()?.OnDisableStageBtnSet(false);
        m_vTimerCtrl.OrNull()?.ResetTimer();
    }

    public virtual void DoSTAGE()
    {
        CurrentScreen?.OnSTAGE(a_iStageID, false);
        CurrentScreen?.OnEnableUICamera();
    }

    /// <summary>Readies the node's own tween as a copy of this one, to end in the choice of the stage.</summary>
    public ScaleTween InitAutoTWEEN(ScaleTween vTweener)
    {
        var vTween = Owner.Get<ScaleTween>().OrNull() ?? Owner.Add(new ScaleTween { Enabled = false });
        vTween.CopyFrom(vTweener);
        vTween.Enabled = false;
        vTween.Finished.Add(new Callback(this, nameof(DoDisableStageBtnSet)));
        return vTween;
    }
}

/// <summary>The nodes of a chapter.</summary>
public class KQ_StageBtnSetCtrl : KQ_SimpleComp
{
    /// <summary>In the order of the road.</summary>
    [Needed]
    public SceneObject[] m_vBtnSet = [];

    private ScaleTween? m_vAutoTWEEN;

    public IEnumerable<KQ_StageCtrl> Nodes =>
        m_vBtnSet.Select(vNode => vNode.Get<KQ_StageCtrl>()).OfType<KQ_StageCtrl>();

    public void ResetStageBtnSet(ScaleTween? vTweener, int iAutoStageID)
    {
        m_vAutoTWEEN = null;
        foreach (var vNode in Nodes)
        {
            if (vTweener.Exists() && vNode.a_iStageID == iAutoStageID)
                m_vAutoTWEEN = vNode.InitAutoTWEEN(vTweener);

            vNode.ResetStarSet();
        }

        // The player goes on where he was, or with what he has opened there; or else the first stage tells him why not.
        var vOpen = Nodes.Where(vNode => !vNode.IsLocked).DefaultIfEmpty(Nodes.First()).ToList();
        var iBegin = vOpen.FindIndex(vNode => vNode.a_iStageID == Account.GetCharacterDB()?.a_iLastAdventureID);
        if (iBegin < 0 || vOpen.At(iBegin + 1) is { IsNext: true })
            iBegin = vOpen.Count - 1;
        foreach (var vNode in Nodes)
            vNode.Owner.Get<Button>().OrNull()?.Shortcut = vNode == vOpen[iBegin] ? Key.Enter : Key.None;
    }

    /// <summary>
    /// True when that stage is not the one that was current when the chapter came up, so that nothing was started.
    /// </summary>
    public bool DoCurrentSTAGE(int iStageID)
    {
        if (m_vAutoTWEEN.OrNull() is not { } vTween || vTween.Owner.Get<KQ_StageCtrl>()?.a_iStageID != iStageID)
            return true;

        vTween.Restart();
        return false;
    }
}
