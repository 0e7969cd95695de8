namespace Orvane.Game;

/// <summary>What a mystery box is opened with.</summary>
public enum KQ_MysteryBoxPriceType
{
    Key = 0,
    Odin = 1,
    Count = 2,
}

public enum KQ_MysteryBoxLabelType
{
    Key = 0,
    Odin = 1,
    Price = 2,
    Count = 3,
}

/// <summary>The mystery box. Its show only presents a prize that is the player's already.</summary>
public class KQ_MysteryBoxCtrl : KQ_SimpleComp, ILiveView
{
    private const int Fakes = 3;
    private const int FinalSlot = Fakes + 1;
    private const float m_fPrizeSeconds = 0.5f;

    /// <summary>The four around the chest, and the one in the middle.</summary>
    [Needed]
    public MysterySlot[] m_vSlots = [];

    /// <summary>The key's icon and odin's.</summary>
    public SceneObject?[]? m_vPriceIcon;

    /// <summary>By <see cref="KQ_MysteryBoxLabelType"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>The chest's lid, shut and open.</summary>
    public SceneObject?[]? m_vLids;

    public SceneObject? m_vHitFinalFX;

    /// <summary>Again and Close.</summary>
    public Button[] m_vButtons = [];

    /// <summary>Runs from the request until the lid opens.</summary>
    [Needed]
    public Tween m_vShake = null!;

    /// <summary>The last moment before the lid opens; it ends in <see cref="OpenLid"/>.</summary>
    [Needed]
    public Tween m_vSwell = null!;

    /// <summary>The light under which the slots fill; it ends in <see cref="DoNEXT"/>.</summary>
    [Needed]
    public Tween m_vBurst = null!;

    public float[] m_vFakeDELAYs = [];

    private int[] m_vRandomDELAYs = [];
    private int[] m_vRandomPOSs = [];
    private STEP m_eSTEP;
    private int m_iFakeIndex;
    private MysteryResult? m_vPrize;
    private Tween? m_vPlaying;
    private bool m_bHurried;
    private bool m_bMissionUpdate;

    public enum STEP
    {
        None = 0,
        Init = 1,
        Ready = 2,
    }

    /// <summary>The catalogue's entry that prices the box in keys; 0 for none.</summary>
    public static int m_iMysteryBoxFreeID => KQ_ShopMGR.a_inst.GetMysteryBox(KQ_ShopPriceType.mysterykey)?.a_iID ?? 0;

    /// <summary>The same in odin.</summary>
    public static int m_iMysteryBoxOdinID => KQ_ShopMGR.a_inst.GetMysteryBox(KQ_ShopPriceType.odin)?.a_iID ?? 0;

    /// <summary>A key while there is one.</summary>
    public static KQ_MysteryBoxPriceType PriceType =>
        Keys > 0 ? KQ_MysteryBoxPriceType.Key : KQ_MysteryBoxPriceType.Odin;

    private static long Keys => Account.GetResources(KQ_ResourceType.mysterybox_key);

    public static KQ_ShopData? EntryOf(KQ_MysteryBoxPriceType eType) =>
        KQ_ShopMGR.a_inst.GetShopData(eType == KQ_MysteryBoxPriceType.Key ? m_iMysteryBoxFreeID : m_iMysteryBoxOdinID);

    /// <summary>During the show the purse would give the prize away.</summary>
    public void AddShownValues(ref StateHash hash)
    {
        if (CanClose())
            hash.AddWealth();
    }

    public void Redraw()
    {
        if (CanClose())
            ResetPriceLabel();
    }

    public bool CanStart() => m_eSTEP == STEP.Ready;

    public bool CanClose() => m_eSTEP == STEP.None;

    public Label? GetLabel(KQ_MysteryBoxLabelType eType) => m_vLabels.At((int)eType);

    [Irreversible]
    public void BeginBOX()
    {
        var eType = InitBOX();
        if (!CheckPrice(eType))
            return;

        // Before the call: one that is refused at once shows the menu again.
        CurrentScreen?.HideMenu(true);
        CurrentScreen?.Start(Account.DoAPI_MYSTERY_LOAD_REWARD(EntryOf(eType)!.a_iID));
    }

    public KQ_MysteryBoxPriceType InitBOX()
    {
        PickPOSs();
        Array.ForEach(m_vSlots, vSlot => vSlot.Empty());
        m_vHitFinalFX.OrNull()?.SetActive(false);
        m_vLids.ShowOnly(0);
        m_vBurst.ResetToStart();
        m_vShake.Restart();
        (m_vPrize, m_vPlaying, m_bHurried) = (null, null, false);
        ResetPriceLabel();
        MoveTo(STEP.Init);
        return PriceType;
    }

    public void PickPOSs()
    {
        int[] vWeights = [1, 1, 1, 1, 0];
        (m_vRandomDELAYs, m_vRandomPOSs, m_iFakeIndex) = (
            KQ_Util.Pick(vWeights, FinalSlot)!,
            KQ_Util.Pick(vWeights, FinalSlot)!,
            0
        );
    }

    /// <summary>A refusal is told, and closes the box.</summary>
    public bool CheckPrice(KQ_MysteryBoxPriceType eType)
    {
        if (Account.GetCharacterDB()?.IsFullInventory() != false)
            Account.PopupFullInventory();
        else if ((eType == KQ_MysteryBoxPriceType.Key ? Keys : Account.a_lOdin) >= EntryOf(eType)?.a_iPriceValue)
            return true;
        else
            CurrentScreen?.TellMysteryBoxShortage(eType);

        CloseBOX();
        return false;
    }

    public void ResetRESULTs(IReadOnlyList<MysteryResult> vResults)
    {
        foreach (var (iOrder, vFake) in vResults.Where(vOne => vOne.IsFake).Take(Fakes).Index())
            m_vSlots[m_vRandomPOSs[iOrder]].Hold(vFake);

        m_vPrize = vResults.LastOrDefault(vOne => !vOne.IsFake);
        m_vSlots[m_vRandomPOSs[Fakes]].Hold(m_vPrize);
        m_vSlots[FinalSlot].Hold(m_vPrize);
        MoveTo(STEP.Ready);
    }

    public void StartBOX()
    {
        m_bMissionUpdate = true;
        Play(m_vSwell);
    }

    public void OpenLid()
    {
        m_vShake.Enabled = false;
        m_vShake.Owner.LocalRotation = Quaternion.Identity;
        m_vSwell.ResetToStart();
        m_vLids.ShowOnly(1);
        Sounds.Play("chest_open");
        Array.ForEach(m_vSlots[..FinalSlot], vSlot => vSlot.Fill());
        Play(m_vBurst);
    }

    public void DoNEXT()
    {
        if (m_iFakeIndex == Fakes)
        {
            DoFINAL();
            return;
        }

        var iFake = m_iFakeIndex++;
        Start(
            DropFake(
                m_vSlots[m_vRandomPOSs[iFake]].m_vFakeTween,
                m_vFakeDELAYs.ElementAtOrDefault(m_vRandomDELAYs[iFake])
            )
        );
    }

    public IEnumerator DropFake(Tween vTween, float fDelay)
    {
        for (var fWaited = 0f; fWaited < fDelay && !m_bHurried; fWaited += Time.Delta)
            yield return null;

        Sounds.Play(m_bHurried ? null : "drop_item");
        Play(vTween);
    }

    public void DoFINAL()
    {
        ResetPriceLabel();
        CheckHitMSG();
        Play(m_vSlots[m_vRandomPOSs[Fakes]].m_vFinalTween);
    }

    public void OnFinishBOX()
    {
        m_vSlots[m_vRandomPOSs[Fakes]].Empty();
        m_vSlots[FinalSlot].Fill();
        m_vHitFinalFX.OrNull()?.SetActive(m_vPrize is { IsHit: true });
        Sounds.Play(m_vPrize is { IsHit: true } ? "ui_reward_high" : "ui_reward");
        MoveTo(STEP.None);
    }

    /// <summary>A tap takes the show to its end.</summary>
    public void Hurry()
    {
        m_bHurried = m_vPlaying.Exists();
        m_vPlaying.OrNull()?.Finish();
    }

    public void ResetPriceLabel()
    {
        m_vPriceIcon.ShowOnly((int)PriceType);
        ResetWealthK(GetLabel(KQ_MysteryBoxLabelType.Odin), Account.a_lOdin);
        ResetWealthK(GetLabel(KQ_MysteryBoxLabelType.Key), Keys);
        if (EntryOf(PriceType) is { } vEntry)
        {
            ResetFormatKEY(
                GetLabel(KQ_MysteryBoxLabelType.Price),
                "text_key_ui_format_magnification_val",
                vEntry.a_iPriceValue
            );
        }
    }

    public void CheckHitMSG()
    {
        if (m_vPrize is { IsHit: true, Item: { } vItem })
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Grade,
                SHOW_ACTION_TYPE.MysteryBox,
                (int)vItem.a_eGrade,
                vItem
            );
        }
        else if (m_vPrize is { IsHit: true, Resource: < KQ_ResourceType.count and var eType })
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Resource,
                SHOW_KIND.Level,
                SHOW_ACTION_TYPE.MysteryBox,
                (int)eType,
                m_vPrize.Count
            );
        }
    }

    /// <summary>For Escape.</summary>
    public void CloseIfFinished()
    {
        if (CanClose())
            CloseBOX();
    }

    public void CloseBOX()
    {
        CurrentScreen?.DestroyUI(Owner);
        CurrentScreen?.HideMenu(false);
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
        if (m_bMissionUpdate)
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            Account.Start(Account.DoAPI_MISSIONS_UPDATE(null));
        }
    }

    private void MoveTo(STEP eSTEP)
    {
        m_eSTEP = eSTEP;
        Array.ForEach(m_vButtons, static vButton => vButton.Usable = false);
        if (CanClose())
            Start(LetGo());
    }

    /// <summary>Whoever hurries the show on is to see the prize before he closes it.</summary>
    private IEnumerator LetGo()
    {
        yield return Wait.Seconds(m_fPrizeSeconds);
        Array.ForEach(m_vButtons, vButton => vButton.Usable = CanClose());
    }

    private void Play(Tween vTween)
    {
        (m_vPlaying = vTween).Restart();
        if (m_bHurried)
            vTween.Finish();
    }
}

/// <summary>One place of the mystery box.</summary>
public class MysterySlot : KQ_SimpleComp
{
    /// <summary>Shown when the slot fills.</summary>
    [Needed]
    public SceneObject m_vContent = null!;

    [Needed]
    public KQ_ItemCtrl m_vItemCtrl = null!;

    [Needed]
    public SceneObject m_vHitMark = null!;

    /// <summary>Names the prize, in the middle slot.</summary>
    public Label? m_vName;

    [Needed]
    public Tween m_vFakeTween = null!;

    /// <summary>The flight to the middle.</summary>
    [Needed]
    public Tween m_vFinalTween = null!;

    private MysteryResult? m_vHeld;

    public void Hold(MysteryResult? vResult) => m_vHeld = vResult;

    public void Empty()
    {
        m_vHeld = null;
        m_vContent.SetActive(false);
        m_vFakeTween.ResetToStart();
        m_vFinalTween.ResetToStart();
    }

    public void Fill()
    {
        if (m_vHeld == null)
            return;

        m_vContent.SetActive(true);
        m_vHitMark.SetActive(m_vHeld.IsHit);
        m_vItemCtrl.ResetToEmpty();
        if (m_vHeld.Item != null)
            m_vItemCtrl.ResetITEM(m_vHeld.Item, KQ_InventoryIconType.big, bEnableDIFF: true);
        else
            m_vItemCtrl.ResetRecourceItem(m_vHeld.Resource, m_vHeld.Count);

        m_vName.OrNull()?.Text = m_vHeld.Name;
    }
}
