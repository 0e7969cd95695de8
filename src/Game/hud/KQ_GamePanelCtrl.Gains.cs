namespace Orvane.Game;

public enum KQ_SendResourceType
{
    Resource = 0,
    Item = 1,

    /// <summary>Nothing new: only what is unanswered goes out again.</summary>
    All = 255,
}

// What the run has earned. In a room it is saved piece by piece, and every piece is sent again until it has been answered.
public partial class KQ_GamePanelCtrl
{
    public enum KQ_GainType
    {
        Gold,
        Item,
    }

    private const long Million = 1_000_000;

    /// <summary>By <see cref="KQ_GainType"/>; their tweens play at every gain.</summary>
    public SceneObject?[]? m_vGainResource;

    /// <summary>By <see cref="KQ_GainType"/>.</summary>
    public Label?[]? m_vCurrentGainItemLabel;

    /// <summary>The chest of a field's materials, and its mark for news.</summary>
    public SceneObject?[]? m_vReinforceChest;

    /// <summary>The adventure points with their labels.</summary>
    public SceneObject? m_vAdPointObj;

    /// <summary>Points held, of the most.</summary>
    public Label? m_vAdPointAmountLabel;

    /// <summary>The time to the next point.</summary>
    public Label? m_vAdPointChargeTimeLabel;

    private long m_lSavedExp;
    private long m_lSavedGold;

    /// <summary>The saves that the room has not answered yet, by their index.</summary>
    public OrderedDictionary<int, KQ_SendResourceType> a_dicSavePacket { get; } = [];

    /// <summary>The last index handed out; both kinds of save share it.</summary>
    [NotContent]
    public int a_iResourceREQIndex { get; set; }

    /// <summary>The items that have dropped in this stage, in their order.</summary>
    internal static IReadOnlyList<KQ_ItemBase> Drops => Earner?.a_vStageITEMs.GetValueOrDefault((byte)0) ?? [];

    private static KQ_CharacterDB? Earner => Account.GetCharacterDB();

    private static int Shard => int.TryParse(Account.a_strGameDB, out var iShard) ? iShard : 0;

    /// <summary>The totals of this run that the room has confirmed.</summary>
    public void SetSavedResource(long lExp, long lGold) => (m_lSavedExp, m_lSavedGold) = (lExp, lGold);

    public long GetNotSavedExp() => Math.Max(0, (Earner?.GetTotalStageExp() ?? 0) - m_lSavedExp);

    public long GetNotSavedGold() => Math.Max(0, (Earner?.GetTotalStageGold() ?? 0) - m_lSavedGold);

    public long GetSavedExp() => (Earner?.GetTotalStageExp() ?? 0) - GetNotSavedExp();

    public long GetSavedGold() => (Earner?.GetTotalStageGold() ?? 0) - GetNotSavedGold();

    /// <summary>
    /// The account has been loaded in the middle of the run, and the run may have begun on less than the service holds: an earlier
    /// one was paid there, and its answer lost.
    /// </summary>
    public void Rebase(KQ_CharacterDB vFighter, long lLoadedEXP)
    {
        var lNotSaved = GetNotSavedExp() + vFighter.a_lRewardEXP + vFighter.a_lBoostEXP;
        var lMissing = lLoadedEXP + lNotSaved - vFighter.a_lEXP;

        // A save that is under way may be in that figure already.
        if (lMissing != 0 && (lMissing < 0 || lMissing > lNotSaved || !a_dicSavePacket.ContainsValue(KQ_SendResourceType.Resource)))
        {
            vFighter.a_lEXP += lMissing;
            vFighter.UpdateSTATs();
        }
    }

    /// <param name="bGet">Gold has just come, so that the display moves.</param>
    public virtual void AddGold(bool bGet)
    {
        if (Earner is not { } vEarner || m_vStageData == null)
            return;

        if (m_vCurrentGainItemLabel.At((int)KQ_GainType.Gold).OrNone() is { } vLabel)
        {
            var lTotal = vEarner.GetTotalStageGold();
            if (Mode is FieldMode)
                FieldMode.ShowGold(vLabel, lTotal, (long)a_fTimer);
            else
                ResetWealthK(vLabel, lTotal);
        }

        if (bGet)
            OnGainRewardTween(KQ_GainType.Gold);
    }

    public virtual void AddItem()
    {
        if (Drops is not [.., var vNewest] vDrops || m_vStageData == null)
            return;

        ShowItemCount(vDrops);
        SendPacket_Reward(KQ_SendResourceType.Item, 0);
        OnGainRewardTween(KQ_GainType.Item);
        (Mode as TrialMode)?.OnDrop(vNewest);
    }

    public void OnGainRewardTween(KQ_GainType eType)
    {
        foreach (var vComponent in m_vGainResource.At((int)eType).OrNone() is { } vDisplay ? vDisplay.Components : [])
        {
            (vComponent as Tween).OrNone()?.Restart();
            (vComponent as SoundSource).OrNone()?.Play();
        }
    }

    public void ShowGainResourceLabel(bool bShow)
    {
        ShowGainResourceLabel((int)KQ_GainType.Gold, bShow);
        ShowGainResourceLabel((int)KQ_GainType.Item, bShow);
    }

    public void ShowGainResourceLabel(int iIndex, bool bShow) => m_vGainResource.At(iIndex).OrNone()?.SetActive(bShow);

    /// <param name="btEnd">1 for the last save of a run, which is made even while others are unanswered.</param>
    public void SendPacket_Reward(KQ_SendResourceType eType, byte btEnd)
    {
        if (Stage.OrNone()?.a_bUseNET != true || Earner is not { } vEarner
            || KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        if (eType == KQ_SendResourceType.Resource && (btEnd == 1 || a_dicSavePacket.Count == 0))
            a_dicSavePacket[++a_iResourceREQIndex] = eType;

        // Under a boost one drop is several items.
        foreach (var vNew in Drops.Where(vItem => eType == KQ_SendResourceType.Item && vItem.a_iSavedIndex == 0))
            a_dicSavePacket[vNew.a_iSavedIndex = ++a_iResourceREQIndex] = eType;

        foreach (var (iIndex, eKind) in a_dicSavePacket)
        {
            if (eKind == KQ_SendResourceType.Resource)
            {
                SendPacket_Resource(
                    vRoom, vEarner.GetTotalStageGold(), vEarner.GetTotalStageExp(), btEnd, iIndex, KQ_ResMGR.a_inst.a_iCurrentStageID);
            }
            else if (Drops.FirstOrDefault(vItem => vItem.a_iSavedIndex == iIndex) is { } vItem)
                SendPacket_Item(vRoom, vItem);
        }
    }

    public void SendPacket_Resource(KQ_Session vRoom, long lGold, long lExp, byte btEnd, int iIndex, int iStageID) =>
        new CS_SAVESTAGERESOURCE_REQ
        {
            nGameDB = Shard,
            lCharNo = Earner?.a_lSerialNO ?? 0,
            nIndex = iIndex,
            lGold = lGold,
            lExp = lExp,
            lPotion = Account.a_iHPPotion,
            btEnd = btEnd,
            nStageID = iStageID,
        }.Send(vRoom);

    public void SendPacket_Item(KQ_Session vRoom, KQ_ItemBase vItem)
    {
        var vOptions = vItem.a_dicItemOptions.Values.Select(vOption => (vOption.a_vItemOptionData?.a_iID ?? 0, vOption.a_fOptionRating));
        var vSave = new CS_SAVESTAGEITEM_REQ
        {
            iGameDB = Shard,
            lCharNo = Earner?.a_lSerialNO ?? 0,
            nIndex = vItem.a_iSavedIndex,
            iItemID = vItem.a_vItemData?.a_iID ?? 0,
            lExp = vItem.a_lEXP,
            btGrade = (byte)vItem.a_eGrade,
            btLevel = (byte)vItem.a_iUpgrade,
            btTranscend = (byte)vItem.a_iTranscendence,
            btReinforce = (byte)vItem.a_iReinforce,
        };
        (vSave.iOption1, vSave.fOptionRate1) = vOptions.ElementAtOrDefault(0);
        (vSave.iOption2, vSave.fOptionRate2) = vOptions.ElementAtOrDefault(1);
        (vSave.iOption3, vSave.fOptionRate3) = vOptions.ElementAtOrDefault(2);
        vSave.Send(vRoom);
    }

    public void ResetReinforceChest(int iIndex, bool bShow) => m_vReinforceChest.At(iIndex).OrNone()?.SetActive(bShow);

    public void OnClickReinforceChest()
    {
        var vScreen = Screen;
        if (vScreen?.AddPopup<KQ_ReinforceGainListCtrl>(KQ_Constant.m_strReinforceGainListPopupUI).OrNone() is { } vList)
        {
            vScreen.a_vReinforceGainListCtrl = vList;
            ResetReinforceChest(1, false);
        }
    }

    public void UpdateADPoint()
    {
        const KQ_ResourceType ePoints = KQ_ResourceType.adv_point;
        if (m_vAdPointObj.OrNone()?.Active != true || KQ_ResourceData.GetData(ePoints) is not { a_iCountMAX: > 0, a_iChargeTime: > 0 } vRow)
            return;

        var lHeld = Account.GetResources(ePoints);
        if (lHeld < Million)
            ResetFormatKEY(m_vAdPointAmountLabel, "text_key_ui_format_val_per_val", lHeld, vRow.a_iCountMAX);
        else
            ResetFormatKEY(m_vAdPointAmountLabel, "text_key_ui_format_val_tween", lHeld / 1000, vRow.a_iCountMAX);

        var iWait = (int)(vRow.a_iChargeTime * 60 - (Account.GetServerDateNow() - Account.GetResourceChargeTime(ePoints)).TotalSeconds);
        if (lHeld >= vRow.a_iCountMAX)
            ResetFormatKEY(m_vAdPointChargeTimeLabel, m_strValueKEY, new LocalText("text_key_ui_max"));
        else if (iWait >= 3600)
            ResetFormatKEY(m_vAdPointChargeTimeLabel, m_strValueKEY, $"{iWait / 3600}h");
        else
            ResetFormatKEY(m_vAdPointChargeTimeLabel, "text_key_ui_format_time", Math.Max(0, iWait) / 60, Math.Max(0, iWait) % 60);
    }

    /// <summary>What is yet to drop counts with the copies that it would have now, so that the last drop fills the count.</summary>
    private void ShowItemCount(IReadOnlyList<KQ_ItemBase> vDrops)
    {
        var iToDrop = Math.Max(0, (m_vStageData?.a_iDropMAX ?? 0) - KQ_CharacterDB.CountDrops(vDrops));
        var iMAX = vDrops.Count + iToDrop * (1 + (Earner?.CopiesOfDrop(0) ?? 0));
        ResetFormatKEY(m_vCurrentGainItemLabel.At((int)KQ_GainType.Item), "text_key_ui_format_val_per_val_short", vDrops.Count, iMAX);
    }
}
