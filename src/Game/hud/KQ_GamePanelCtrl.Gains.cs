namespace Orvane.Game;

public enum KQ_SendResourceType
{
    Resource = 0,
    Item = 1,

    /// <summary>Creates no new save, only resends the unanswered ones.</summary>
    All = 255,
}

// Gold, experience and items earned in the current stage.
// In a multiplayer room they are saved during play. Each save is resent until the server has answered it.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_GainType
    {
        Gold,
        Item,
    }

    private const long Million = 1_000_000;
    private const int SecondsPerHour = 3600;

    // Drops are listed by run. Only a sweep has more than one run.
    private const byte CurrentRun = 0;

    /// <summary>Displays of gold and items, animated at every gain. The index is a <see cref="KQ_GainType"/>.</summary>
    public SceneObject?[]? m_vGainResource;

    /// <summary>Labels of those displays. The index is a <see cref="KQ_GainType"/>.</summary>
    public Label?[]? m_vCurrentGainItemLabel;

    /// <summary>Opens the list of upgrade materials gained in a field. [0] button, [1] "new" badge.</summary>
    public SceneObject?[]? m_vReinforceChest;

    /// <summary>Parent of the adventure point labels.</summary>
    public SceneObject? m_vAdPointObj;

    /// <summary>Current and maximum number of adventure points.</summary>
    public Label? m_vAdPointAmountLabel;

    /// <summary>Time until the next adventure point is added.</summary>
    public Label? m_vAdPointChargeTimeLabel;

    private long m_lSavedExp;
    private long m_lSavedGold;

    /// <summary>Saves that the server has not answered yet. The dictionary key is the request number.</summary>
    public OrderedDictionary<int, KQ_SendResourceType> a_dicSavePacket { get; } = [];

    /// <summary>Number of the latest save request. Resource and item saves share one sequence.</summary>
    [NotContent]
    public int a_iResourceREQIndex { get; set; }

    /// <summary>Items dropped in the current stage, oldest first.</summary>
    internal static IReadOnlyList<KQ_ItemBase> Drops => CurrentHero?.a_vStageITEMs.GetValueOrDefault(CurrentRun) ?? [];

    private static int GameDatabase => int.TryParse(Account.a_strGameDB, out var iNumber) ? iNumber : 0;

    /// <summary>Stores how much of this stage's experience and gold the server has confirmed.</summary>
    public void SetSavedResource(long lExp, long lGold)
    {
        m_lSavedExp = lExp;
        m_lSavedGold = lGold;
    }

    /// <summary>From now on, no gold or experience of this stage counts as unsaved.</summary>
    public void CountAllAsSaved() => SetSavedResource(long.MaxValue, long.MaxValue);

    public long GetNotSavedExp() => Math.Max(0, (CurrentHero?.GetTotalStageExp() ?? 0) - m_lSavedExp);

    public long GetNotSavedGold() => Math.Max(0, (CurrentHero?.GetTotalStageGold() ?? 0) - m_lSavedGold);

    public long GetSavedGold() => (CurrentHero?.GetTotalStageGold() ?? 0) - GetNotSavedGold();

    /// <summary>
    /// Corrects the hero's experience after the account was reloaded during a stage. The stage may have started with
    /// too little: the server had already paid for an earlier stage, but its answer was lost.
    /// </summary>
    /// <param name="lLoadedEXP">The hero's experience as stored on the server.</param>
    public void CorrectExp(KQ_CharacterDB vHero, long lLoadedEXP)
    {
        var lFromMonsters = GetNotSavedExp();
        var lNotSaved = lFromMonsters + vHero.a_lRewardEXP + vHero.a_lBoostEXP;
        var lCorrect = lLoadedEXP + lNotSaved;
        var lMissing = lCorrect - vHero.a_lEXP;
        if (lMissing == 0 || MayBeCountedTwice(lMissing, lNotSaved))
            return;

        vHero.a_lEXP = lCorrect;
        vHero.UpdateSTATs();
    }

    /// <summary>
    /// Returns whether the server may have stored experience that this client still counts as not saved, because the
    /// answer has not arrived yet. For example, the hero has 1050, of which 50 were not saved until now. The server has
    /// stored them and sends 1050, so 50 seem to be missing: 1050 + 50 - 1050.
    /// </summary>
    private bool MayBeCountedTwice(long lMissing, long lNotSaved)
    {
        var bIsWaitingForAnswer = a_dicSavePacket.ContainsValue(KQ_SendResourceType.Resource);
        return bIsWaitingForAnswer && lMissing > 0 && lMissing <= lNotSaved;
    }

    /// <summary>Shows the hero's gold after it has changed.</summary>
    /// <param name="bGet">True if the hero has just earned gold, which plays an animation.</param>
    public virtual void AddGold(bool bGet)
    {
        if (CurrentHero == null || m_vStageData == null)
            return;

        UpdateGoldLabel();
        if (bGet)
            OnGainRewardTween(KQ_GainType.Gold);
    }

    /// <summary>Shows how much gold the hero has earned in the stage. Fields also show the gold per minute.</summary>
    public void UpdateGoldLabel()
    {
        if (CurrentHero is not { } vHero || m_vStageData == null)
            return;

        if (m_vCurrentGainItemLabel.At((int)KQ_GainType.Gold) is not { } vLabel)
            return;

        var lTotal = vHero.GetTotalStageGold();
        if (Mode is FieldMode)
            FieldMode.ShowGold(vLabel, lTotal, (long)a_fTimer);
        else
            ResetWealthK(vLabel, lTotal);
    }

    /// <summary>Shows and saves the items that have just been added to <see cref="Drops"/>.</summary>
    public virtual void AddItem()
    {
        var vDrops = Drops;
        if (vDrops.Count == 0 || m_vStageData == null)
            return;

        var vNewest = vDrops[^1];
        ShowItemCount(vDrops);
        SendPacket_Reward(KQ_SendResourceType.Item, btEnd: 0);
        OnGainRewardTween(KQ_GainType.Item);
        (Mode as TrialMode)?.AnnounceDrop(vNewest);
    }

    /// <summary>Plays the animations and the sound of a display whose amount has grown.</summary>
    public void OnGainRewardTween(KQ_GainType eType)
    {
        if (m_vGainResource.At((int)eType) is not { } vDisplay)
            return;

        foreach (var vComponent in vDisplay.Components)
        {
            if (!vComponent.Exists())
                continue;

            if (vComponent is Tween vTween)
                vTween.Restart();
            else if (vComponent is SoundSource vSound)
                vSound.Play();
        }
    }

    public void ShowGainResourceLabel(bool bShow)
    {
        ShowGainResourceLabel((int)KQ_GainType.Gold, bShow);
        ShowGainResourceLabel((int)KQ_GainType.Item, bShow);
    }

    public void ShowGainResourceLabel(int iIndex, bool bShow) => m_vGainResource.At(iIndex)?.SetActive(bShow);

    /// <summary>Asks the room to save the gold and experience that the hero has earned in the stage.</summary>
    public void SaveGoldAndExp() => SendPacket_Reward(KQ_SendResourceType.Resource, btEnd: 0);

    /// <summary>
    /// Saves what the hero has earned in the stage: gold and experience, or new items. Sends the save to the room,
    /// together with all earlier ones that the room has not answered.
    /// </summary>
    /// <param name="btEnd">1 for the last save of a stage, otherwise 0.</param>
    public void SendPacket_Reward(KQ_SendResourceType eType, byte btEnd)
    {
        if (Stage is not { a_bUseNET: true } || CurrentHero is not { } vHero || GameRoom is not { } vRoom)
            return;

        // While another save is unanswered, gold and experience can wait for the next one, which contains the totals.
        var bIsLast = btEnd == 1;
        var bCanWait = !bIsLast && a_dicSavePacket.Count > 0;
        if (eType == KQ_SendResourceType.Resource && !bCanWait)
            AddSave(KQ_SendResourceType.Resource);
        else if (eType == KQ_SendResourceType.Item)
            AddSavesOfNewItems();

        SendUnansweredSaves(vRoom, vHero, btEnd);
    }

    /// <summary>
    /// Sends all saves that the room has not answered yet. Those of gold and experience keep their indices, but always
    /// contain the current totals.
    /// </summary>
    private void SendUnansweredSaves(KQ_Session vRoom, KQ_CharacterDB vHero, byte btEnd)
    {
        foreach (var (iIndex, eType) in a_dicSavePacket)
        {
            if (eType == KQ_SendResourceType.Resource)
            {
                SendPacket_Resource(
                    vRoom,
                    vHero.GetTotalStageGold(),
                    vHero.GetTotalStageExp(),
                    btEnd,
                    iIndex,
                    KQ_ResMGR.a_inst.a_iCurrentStageID
                );
            }
            else if (Drops.FirstOrDefault(vDrop => vDrop.a_iSavedIndex == iIndex) is { } vUnsaved)
            {
                SendPacket_Item(vRoom, vUnsaved);
            }
        }
    }

    public void SendPacket_Resource(KQ_Session vRoom, long lGold, long lExp, byte btEnd, int iIndex, int iStageID) =>
        new CS_SAVESTAGERESOURCE_REQ
        {
            nGameDB = GameDatabase,
            lCharNo = CurrentHero?.a_lSerialNO ?? 0,
            nIndex = iIndex,
            lGold = lGold,
            lExp = lExp,
            lPotion = Account.a_iHPPotion,
            btEnd = btEnd,
            nStageID = iStageID,
        }.Send(vRoom);

    /// <summary>Asks the room to save an item that the hero has found.</summary>
    public void SendPacket_Item(KQ_Session vRoom, KQ_ItemBase vItem)
    {
        var vSave = new CS_SAVESTAGEITEM_REQ
        {
            iGameDB = GameDatabase,
            lCharNo = CurrentHero?.a_lSerialNO ?? 0,
            nIndex = vItem.a_iSavedIndex,
            iItemID = vItem.a_vItemData?.a_iID ?? 0,
            lExp = vItem.a_lEXP,
            btGrade = (byte)vItem.a_eGrade,
            btLevel = (byte)vItem.a_iUpgrade,
            btTranscend = (byte)vItem.a_iTranscendence,
            btReinforce = (byte)vItem.a_iReinforce,
        };

        // Options that the item does not have are sent as 0.
        var vOptions = vItem.a_dicItemOptions.Values.Select(vOption =>
            (vOption.a_vItemOptionData?.a_iID ?? 0, vOption.a_fOptionRating)
        );
        (vSave.iOption1, vSave.fOptionRate1) = vOptions.ElementAtOrDefault(0);
        (vSave.iOption2, vSave.fOptionRate2) = vOptions.ElementAtOrDefault(1);
        (vSave.iOption3, vSave.fOptionRate3) = vOptions.ElementAtOrDefault(2);
        vSave.Send(vRoom);
    }

    public void ResetReinforceChest(int iIndex, bool bShow) => m_vReinforceChest.At(iIndex)?.SetActive(bShow);

    public void OnClickReinforceChest()
    {
        if (CurrentScreen is not { } vScreen)
            return;

        var vList = vScreen.AddPopup<KQ_ReinforceGainListCtrl>(KQ_Constant.m_strReinforceGainListPopupUI);
        if (!vList.Exists())
            return;

        vScreen.a_vReinforceGainListCtrl = vList;
        ResetReinforceChest(iIndex: 1, bShow: false);
    }

    /// <summary>Shows the adventure points, which pay for runs of stages, and the time until the next one.</summary>
    public void UpdateADPoint()
    {
        if (!m_vAdPointObj.Exists() || !m_vAdPointObj.Active)
            return;

        if (KQ_ResourceData.GetData(KQ_ResourceType.adv_point) is not { a_iCountMAX: > 0, a_iChargeTime: > 0 } vRow)
            return;

        // From a million on, there is only room for thousands: "1,000K/200".
        var lPoints = Account.GetResources(KQ_ResourceType.adv_point);
        if (lPoints < Million)
            ResetFormatKEY(m_vAdPointAmountLabel, "text_key_ui_format_val_per_val", lPoints, vRow.a_iCountMAX);
        else
            ResetFormatKEY(m_vAdPointAmountLabel, "text_key_ui_format_val_tween", lPoints / 1000, vRow.a_iCountMAX);

        if (lPoints >= vRow.a_iCountMAX)
            ResetFormatKEY(m_vAdPointChargeTimeLabel, PlainValueKey, new LocalizedText("text_key_ui_max"));
        else
            ShowTimeToNextADPoint(vRow);
    }

    private void ShowTimeToNextADPoint(KQ_ResourceData vRow)
    {
        var vSinceLastPoint = Account.GetServerDateNow() - Account.GetResourceChargeTime(KQ_ResourceType.adv_point);
        var iSecondsLeft = Math.Max(0, (int)(vRow.a_iChargeTime * 60 - vSinceLastPoint.TotalSeconds));
        if (iSecondsLeft >= SecondsPerHour)
            ResetFormatKEY(m_vAdPointChargeTimeLabel, PlainValueKey, $"{iSecondsLeft / SecondsPerHour}h");
        else
            ResetFormatKEY(m_vAdPointChargeTimeLabel, "text_key_ui_format_time", iSecondsLeft / 60, iSecondsLeft % 60);
    }

    private void AddSavesOfNewItems()
    {
        // With an item boost, one drop adds several items.
        foreach (var vItem in Drops)
        {
            var bIsNew = vItem.a_iSavedIndex == 0;
            if (bIsNew)
                vItem.a_iSavedIndex = AddSave(KQ_SendResourceType.Item);
        }
    }

    /// <summary>Returns the request number of the new save.</summary>
    private int AddSave(KQ_SendResourceType eType)
    {
        a_iResourceREQIndex++;
        a_dicSavePacket[a_iResourceREQIndex] = eType;
        return a_iResourceREQIndex;
    }

    /// <summary>Shows the number of dropped items, and the total that the stage will drop.</summary>
    private void ShowItemCount(IReadOnlyList<KQ_ItemBase> vDrops)
    {
        var iDropsLeft = Math.Max(0, (m_vStageData?.a_iDropMAX ?? 0) - KQ_CharacterDB.CountDrops(vDrops));

        // Item boosts add copies to each drop. A boost may start or end at any time, so the total can change.
        var iItemsPerDrop = 1 + (CurrentHero?.CopiesOfDrop(CurrentRun) ?? 0);
        var iTotal = vDrops.Count + iDropsLeft * iItemsPerDrop;
        var vLabel = m_vCurrentGainItemLabel.At((int)KQ_GainType.Item);
        ResetFormatKEY(vLabel, "text_key_ui_format_val_per_val_short", vDrops.Count, iTotal);
    }
}
