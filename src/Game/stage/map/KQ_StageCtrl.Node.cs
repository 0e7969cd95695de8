namespace Orvane.Game;

// Node of a stage on the world map.
public partial class KQ_StageCtrl
{
    /// <summary>The stars. The first one is shown only for the best grade.</summary>
    public SceneObject?[]? m_vClearRankingMarkSet;

    /// <summary>Shown if the hero has cleared the stage.</summary>
    public SceneObject? m_vClearDot;

    /// <summary>Marker with the hero's portrait, at the open stage that they have not cleared yet.</summary>
    public SceneObject? m_vHere;

    public Sprite? m_vPortrait;

    /// <summary>Shown if the stage is locked.</summary>
    public KQ_GameObjCtrl? m_vLock;

    /// <summary>Waits until the map has zoomed in after a click, and then calls <see cref="DoSTAGE"/>.</summary>
    public KQ_TimerCtrl? m_vTimerCtrl;

    /// <summary>The hero's record of this stage.</summary>
    public KQ_StageDB? Record => Account.GetCharacterDB()?.GetStageDB(a_iStageID);

    public bool IsLocked => m_vLock.OrNull()?.Owner.Active == true;

    /// <summary>True if the stage is open, and the hero has not cleared it yet.</summary>
    public bool IsNext => !IsLocked && Record?.IsCleared == false;

    /// <summary>Shows the hero's progress in this stage: stars, lock, marker and extra reward.</summary>
    public void ResetStarSet()
    {
        if (Record is not { a_vStageData: { } vStage } vRecord)
            return;

        // Adds the marker of an extra reward that the hero has not earned yet.
        EntryAdditionalReward(vRecord.a_eExtraRewardSTATE, vStage);
        vRecord.ShowStars(m_vClearRankingMarkSet);
        m_vClearDot.OrNull()?.SetActive(vRecord.IsCleared);
        var isLocked = vStage.a_vRequired != null && !Account.GetCharacterDB()!.HasCleared(vStage.a_vRequired);
        SetButtonLock(isLocked);

        // The hero's portrait stands at the open stage that they have not cleared yet.
        ShowPortrait(IsNext);
        Owner.Get<Tooltip>().OrNull()?.Text = vStage.a_strNameKey ?? "";
    }

    /// <summary>Shows the hero's portrait at this stage, or hides it.</summary>
    private void ShowPortrait(bool bShown)
    {
        m_vHere.OrNull()?.SetActive(bShown);

        // Each class has its own slot in the account. Slots are numbered from 0, and classes from 1.
        var eClass = (KQ_ClassType)(Account.a_btSlotIndex + 1);
        m_vPortrait.OrNull()?.SpriteName = KQ_UIBase.GetClassSprite(eClass);
    }

    /// <summary>Adds the marker of an extra reward, if the stage has one that the hero has not earned yet.</summary>
    public void EntryAdditionalReward(KQ_ExtraRewardSTATE eRewardSTATE, KQ_StageData vStageDATA)
    {
        if (eRewardSTATE != KQ_ExtraRewardSTATE.none || vStageDATA.a_vExtraRewardDATA == null)
            return;

        var vMarker = CurrentScreen?.AddItem<KQ_ExtraRewardCtrl>(KQ_Constant.m_strSpecialRewardUI, Owner);
        vMarker.OrNull()?.ResetCTRL(eRewardSTATE, vStageDATA);
    }

    public void SetButtonLock(bool bLock) => m_vLock.OrNull()?.EnableObject(bLock);

    public virtual void SaveAccountAndLoadScene()
    {
        if (ResetLoader())
            a_vLoader!.SaveAccountAndLoadScene();
    }

    /// <summary>
    /// Called when the player clicks the stage: zooms the map in, and then opens the window of the stage.
    /// </summary>
    public virtual void DoDisableStageBtnSet()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = a_iStageID;
        vScreen.OnDisableUICamera();
        (vScreen as KQ_StageUI).OrNull()?.OnDisableStageBtnSet(bEnable: false);
        m_vTimerCtrl.OrNull()?.ResetTimer();
    }

    /// <summary>Opens the window of the stage, and enables input again.</summary>
    public virtual void DoSTAGE()
    {
        CurrentScreen?.OnSTAGE(a_iStageID, bKeepBoosts: false);
        CurrentScreen?.OnEnableUICamera();
    }

    /// <summary>
    /// Prepares an animation that points out this stage and then selects it, as if the player had clicked it.
    /// </summary>
    /// <param name="vTweener">Animation that is copied.</param>
    public ScaleTween InitAutoTWEEN(ScaleTween vTweener)
    {
        var vTween = Owner.Get<ScaleTween>().OrNull() ?? Owner.Add(new ScaleTween { Enabled = false });
        vTween.CopyFrom(vTweener);
        vTween.Enabled = false;
        vTween.Finished.Add(new Callback(this, nameof(DoDisableStageBtnSet)));
        return vTween;
    }
}

/// <summary>All stages of a chapter on the world map.</summary>
public class KQ_StageBtnSetCtrl : KQ_SimpleComp
{
    /// <summary>Nodes of the stages, in the order of the road.</summary>
    [Needed]
    public SceneObject[] m_vBtnSet = [];

    // Animation that selects the current stage when the chapter opens.
    private ScaleTween? m_vAutoTWEEN;

    public IEnumerable<KQ_StageCtrl> Nodes =>
        m_vBtnSet.Select(vNode => vNode.Get<KQ_StageCtrl>()).OfType<KQ_StageCtrl>();

    /// <summary>
    /// Shows the hero's progress in all stages, and prepares the animation that points out the current one. Also
    /// chooses the stage that the Enter key selects.
    /// </summary>
    /// <param name="vTweener">Template of this animation, or null.</param>
    /// <param name="iAutoStageID">Id of the current stage, or 0.</param>
    public void ResetStageBtnSet(ScaleTween? vTweener, int iAutoStageID)
    {
        m_vAutoTWEEN = null;
        foreach (var vNode in Nodes)
        {
            if (vTweener.Exists() && vNode.a_iStageID == iAutoStageID)
                m_vAutoTWEEN = vNode.InitAutoTWEEN(vTweener);

            vNode.ResetStarSet();
        }

        BindEnterKey();
    }

    /// <summary>
    /// The Enter key selects the stage where the player was last, or the one that they have just unlocked.
    /// </summary>
    private void BindEnterKey()
    {
        var vNodeForEnter = FindNodeForEnter();
        foreach (var vNode in Nodes)
            vNode.Owner.Get<Button>().OrNull()?.Shortcut = vNode == vNodeForEnter ? Key.Enter : Key.None;
    }

    /// <summary>
    /// Returns the stage that Enter selects: the one where the player was last, or the last open one if they have just
    /// unlocked it. If all stages are locked, it is the first one, which tells the player why.
    /// </summary>
    private KQ_StageCtrl FindNodeForEnter()
    {
        var vOpenNodes = Nodes.Where(vNode => !vNode.IsLocked).DefaultIfEmpty(Nodes.First()).ToList();
        var iLastStageID = Account.GetCharacterDB()?.a_iLastAdventureID;
        var iLastNode = vOpenNodes.FindIndex(vNode => vNode.a_iStageID == iLastStageID);
        var hasUnlockedNext = vOpenNodes.At(iLastNode + 1) is { IsNext: true };
        return iLastNode < 0 || hasUnlockedNext ? vOpenNodes[^1] : vOpenNodes[iLastNode];
    }

    /// <summary>
    /// Starts the animation that selects the current stage. Returns true if there is nothing to select, so that the
    /// player can choose a stage.
    /// </summary>
    public bool DoCurrentSTAGE(int iStageID)
    {
        if (m_vAutoTWEEN.OrNull() is not { } vTween)
            return true;

        var iAnimatedStageID = vTween.Owner.Get<KQ_StageCtrl>()?.a_iStageID;
        if (iAnimatedStageID != iStageID)
            return true;

        vTween.Restart();
        return false;
    }
}
