namespace Orvane.Game;

/// <summary>What the player pays with to open a mystery box.</summary>
public enum KQ_MysteryBoxPriceType
{
    Key = 0,
    Odin = 1,
    Count = 2,
}

public enum KQ_MysteryBoxLabelType
{
    /// <summary>Number of mystery keys that the player has.</summary>
    Key = 0,

    /// <summary>Amount of odin that the player has.</summary>
    Odin = 1,

    /// <summary>Price for opening the next box.</summary>
    Price = 2,
    Count = 3,
}

/// <summary>
/// Popup that opens a mystery box. The player has the prize as soon as the service has replied. What follows is only a
/// show:
/// <list type="number">
/// <item>The chest shakes until the service replies, and then opens.</item>
/// <item>The four slots around the chest show the prize and three fakes, which are prizes that the player does not
/// get.</item>
/// <item>The fakes disappear one after the other.</item>
/// <item>The prize flies to the slot in the middle.</item>
/// </list>
/// </summary>
public class KQ_MysteryBoxCtrl : KQ_SimpleComp, ILiveView
{
    private const int FakeCount = 3;
    private const int MiddleSlot = 4;
    private const int ClosedLid = 0;
    private const int OpenedLid = 1;

    /// <summary>The slots: [0] to [3] around the chest, [4] in the middle.</summary>
    [Needed]
    public MysterySlot[] m_vSlots = [];

    /// <summary>Icons for the price. The index is a <see cref="KQ_MysteryBoxPriceType"/>.</summary>
    public SceneObject?[]? m_vPriceIcon;

    /// <summary>The index is a <see cref="KQ_MysteryBoxLabelType"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Lid of the chest: [0] closed, [1] open.</summary>
    public SceneObject?[]? m_vLids;

    /// <summary>An effect for especially good prizes.</summary>
    public SceneObject? m_vHitFinalFX;

    /// <summary>The buttons "Open another" and "Close".</summary>
    public Button[] m_vButtons = [];

    /// <summary>Protects the first button while the next box costs odin.</summary>
    [Needed]
    public MisclickGuard m_vOdinGuard = null!;

    /// <summary>Shakes the chest until it opens.</summary>
    [Needed]
    public Tween m_vShake = null!;

    /// <summary>Makes the chest larger just before it opens, and then calls <see cref="OpenLid"/>.</summary>
    [Needed]
    public Tween m_vSwell = null!;

    /// <summary>A flash while the slots are filled. At its end it calls <see cref="DoNEXT"/>.</summary>
    [Needed]
    public Tween m_vBurst = null!;

    /// <summary>Seconds until a fake disappears. Each fake gets one of them at random.</summary>
    public float[] m_vFakeDELAYs = [];

    /// <summary>Indices of <see cref="m_vFakeDELAYs"/> in a random order, one for each fake.</summary>
    private int[] m_vRandomDELAYs = [];

    /// <summary>
    /// The slots around the chest in a random order: first those of the fakes, then that of the prize.
    /// </summary>
    private int[] m_vRandomPOSs = [];
    private STEP m_eSTEP;

    /// <summary>Number of fakes that have begun to disappear.</summary>
    private int m_iFakeIndex;
    private MysteryResult? m_vPrize;

    /// <summary>The animation of the show that is playing now.</summary>
    private Tween? m_vPlayingTween;

    /// <summary>True if the player has clicked to skip the rest of the show.</summary>
    private bool m_isSkipped;

    /// <summary>True if a box was opened, so that missions must be saved when the popup closes.</summary>
    private bool m_bMissionUpdate;

    /// <summary>What the player has paid the last box with.</summary>
    private KQ_MysteryBoxPriceType m_ePaidWith;

    public enum STEP
    {
        /// <summary>The show is over, or has not begun. The popup can be closed.</summary>
        None = 0,

        /// <summary>The popup waits for the reply of the service.</summary>
        Init = 1,

        /// <summary>The results have arrived, and the show is playing.</summary>
        Ready = 2,
    }

    /// <summary>Id of the shop entry with the price in mystery keys, or 0.</summary>
    public static int m_iMysteryBoxFreeID => KQ_ShopMGR.a_inst.GetMysteryBox(KQ_ShopPriceType.mysterykey)?.a_iID ?? 0;

    /// <summary>Id of the shop entry with the price in odin, or 0.</summary>
    public static int m_iMysteryBoxOdinID => KQ_ShopMGR.a_inst.GetMysteryBox(KQ_ShopPriceType.odin)?.a_iID ?? 0;

    /// <summary>What the next box costs. The player pays with odin only if they have no key.</summary>
    public static KQ_MysteryBoxPriceType PriceType =>
        KeyCount > 0 ? KQ_MysteryBoxPriceType.Key : KQ_MysteryBoxPriceType.Odin;

    private Button OpenAnotherButton => m_vButtons[0];

    private static long KeyCount => Account.GetResources(KQ_ResourceType.mysterybox_key);

    /// <summary>Returns the shop entry with the price in keys or odin, or null.</summary>
    public static KQ_ShopData? FindShopEntry(KQ_MysteryBoxPriceType eType) =>
        KQ_ShopMGR.a_inst.GetShopData(eType == KQ_MysteryBoxPriceType.Key ? m_iMysteryBoxFreeID : m_iMysteryBoxOdinID);

    /// <summary>During the show the amounts are not updated, because they would reveal the prize.</summary>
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

    /// <summary>Returns true if the results have arrived and can be shown.</summary>
    public bool CanStart() => m_eSTEP == STEP.Ready;

    public bool CanClose() => m_eSTEP == STEP.None;

    public Label? GetLabel(KQ_MysteryBoxLabelType eType) => m_vLabels.At((int)eType);

    /// <summary>Pays for a box and opens it, if the player has enough keys or odin and room in the inventory.</summary>
    [Irreversible]
    public void BeginBOX()
    {
        var eType = InitBOX();
        bool isPayable = CheckPrice(eType);
        if (!isPayable)
            return;

        // The menu must be hidden before the call. If the call fails at once, CloseBOX shows the menu again.
        CurrentScreen?.HideMenu(true);
        CurrentScreen?.Start(Account.DoAPI_MYSTERY_LOAD_REWARD(FindShopEntry(eType)!.a_iID));
    }

    /// <summary>Prepares the popup for a new box, and lets the chest shake.</summary>
    /// <returns>What the player pays with.</returns>
    public KQ_MysteryBoxPriceType InitBOX()
    {
        // The prize and the fakes get their slots by chance.
        PickPOSs();
        foreach (var vSlot in m_vSlots)
            vSlot.Empty();
        m_vHitFinalFX.OrNull()?.SetActive(false);
        m_vLids.ShowOnly(ClosedLid);
        m_vBurst.ResetToStart();
        m_vShake.Restart();
        m_vPrize = null;
        m_vPlayingTween = null;
        m_isSkipped = false;
        m_ePaidWith = PriceType;
        ResetPriceLabel();
        SetStep(STEP.Init);
        return m_ePaidWith;
    }

    /// <summary>Puts the slots and the delays of the fakes into a random order.</summary>
    public void PickPOSs()
    {
        // Asked for as many numbers as there are weights, Pick would return them in their order. The additional weight
        // prevents this, and is never drawn because it is 0.
        int[] vWeights = [1, 1, 1, 1, 0];
        m_vRandomDELAYs = KQ_Util.Pick(vWeights, FakeCount + 1)!;
        m_vRandomPOSs = KQ_Util.Pick(vWeights, FakeCount + 1)!;
        m_iFakeIndex = 0;
    }

    /// <summary>
    /// Returns true if the player can open a box. Otherwise tells them what is missing, and closes the popup.
    /// </summary>
    public bool CheckPrice(KQ_MysteryBoxPriceType eType)
    {
        bool isInventoryFull = Account.GetCharacterDB()?.IsFullInventory() ?? true;
        if (!isInventoryFull && CanPay(eType))
            return true;

        if (isInventoryFull)
            Account.PopupFullInventory();
        else
            CurrentScreen?.TellMysteryBoxShortage(eType);

        CloseBOX();
        return false;
    }

    private bool CanPay(KQ_MysteryBoxPriceType eType)
    {
        // Also false if the shop has no such entry.
        long lOwned = eType == KQ_MysteryBoxPriceType.Key ? KeyCount : Account.a_lOdin;
        return lOwned >= FindShopEntry(eType)?.a_iPriceValue;
    }

    /// <summary>Called when the service has replied. Distributes the prize and the fakes to the slots.</summary>
    public void ResetRESULTs(IReadOnlyList<MysteryResult> vResults)
    {
        var vFakes = vResults.Where(vResult => vResult.IsFake).Take(FakeCount);
        foreach (var (i, vFake) in vFakes.Index())
            m_vSlots[m_vRandomPOSs[i]].SetResult(vFake);

        m_vPrize = vResults.LastOrDefault(vResult => !vResult.IsFake);
        m_vSlots[m_vRandomPOSs[FakeCount]].SetResult(m_vPrize);
        m_vSlots[MiddleSlot].SetResult(m_vPrize);
        SetStep(STEP.Ready);
    }

    /// <summary>Starts the show.</summary>
    public void StartBOX()
    {
        m_bMissionUpdate = true;
        Play(m_vSwell);
    }

    /// <summary>Opens the chest, and shows the contents of the slots around it.</summary>
    public void OpenLid()
    {
        m_vShake.Enabled = false;
        m_vShake.Owner.LocalRotation = Quaternion.Identity;
        m_vSwell.ResetToStart();
        m_vLids.ShowOnly(OpenedLid);
        Sounds.Play("chest_open");
        foreach (var vSlot in m_vSlots.Take(MiddleSlot))
            vSlot.ShowResult();
        Play(m_vBurst);
    }

    /// <summary>
    /// Lets the next fake prize disappear from its slot, after a random delay. After the last fake, continues with the
    /// real prize.
    /// </summary>
    public void DoNEXT()
    {
        if (m_iFakeIndex == FakeCount)
        {
            DoFINAL();
            return;
        }

        // Both random lists have shuffled indices: the one those of m_vSlots, the other those of m_vFakeDELAYs.
        var vSlot = m_vSlots[m_vRandomPOSs[m_iFakeIndex]];
        float fDelay = m_vFakeDELAYs.ElementAtOrDefault(m_vRandomDELAYs[m_iFakeIndex]);
        m_iFakeIndex++;
        Start(DropFake(vSlot.m_vFakeTween, fDelay));
    }

    /// <summary>
    /// Lets a fake disappear after a delay. If the player skips the show, there is no delay and no sound.
    /// </summary>
    public IEnumerator DropFake(Tween vTween, float fDelay)
    {
        float fWaited = 0;
        while (fWaited < fDelay && !m_isSkipped)
        {
            yield return null;
            fWaited += Time.Delta;
        }

        Sounds.Play(m_isSkipped ? null : "drop_item");
        Play(vTween);
    }

    /// <summary>Lets the prize fly to the middle, and announces a rare one in the chat.</summary>
    public void DoFINAL()
    {
        ResetPriceLabel();
        CheckHitMSG();
        Play(m_vSlots[m_vRandomPOSs[FakeCount]].m_vFinalTween);
    }

    /// <summary>Called when the prize has arrived in the middle. Ends the show.</summary>
    public void OnFinishBOX()
    {
        bool isHit = m_vPrize is { IsHit: true };
        m_vSlots[m_vRandomPOSs[FakeCount]].Empty();
        m_vSlots[MiddleSlot].ShowResult();
        m_vHitFinalFX.OrNull()?.SetActive(isHit);
        Sounds.Play(isHit ? "ui_reward_high" : "ui_reward");
        SetStep(STEP.None);
    }

    /// <summary>Called by a click on the popup. Skips the rest of the show.</summary>
    public void Hurry()
    {
        m_isSkipped = m_vPlayingTween.Exists();
        m_vPlayingTween.OrNull()?.Finish();
    }

    /// <summary>
    /// Hides the button for another box after the player's last key. Players who go on pressing have not agreed to pay
    /// odin.
    /// </summary>
    private void UpdateOpenAnotherButton()
    {
        bool isPriceInOdin = PriceType == KQ_MysteryBoxPriceType.Odin;
        bool isLastKeyUsed = isPriceInOdin && m_ePaidWith == KQ_MysteryBoxPriceType.Key;
        OpenAnotherButton.Owner.SetActive(!isLastKeyUsed);

        // A double click must not pay odin twice.
        m_vOdinGuard.Enabled = isPriceInOdin;
    }

    /// <summary>
    /// Shows how much odin and how many keys the player has, and what the next box costs. Also updates the button that
    /// opens this box.
    /// </summary>
    public void ResetPriceLabel()
    {
        UpdateOpenAnotherButton();

        // ResetWealthK shows a million or more in thousands (K).
        ResetWealthK(GetLabel(KQ_MysteryBoxLabelType.Odin), Account.a_lOdin);
        ResetWealthK(GetLabel(KQ_MysteryBoxLabelType.Key), KeyCount);

        m_vPriceIcon.ShowOnly((int)PriceType);
        if (FindShopEntry(PriceType) is { } vEntry)
        {
            ResetFormatKEY(
                GetLabel(KQ_MysteryBoxLabelType.Price),
                "text_key_ui_format_magnification_val",
                vEntry.a_iPriceValue
            );
        }
    }

    /// <summary>Announces an especially good prize in the chat.</summary>
    public void CheckHitMSG()
    {
        if (m_vPrize is not { IsHit: true })
            return;

        if (m_vPrize.Item is { } vItem)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Item,
                SHOW_KIND.Grade,
                SHOW_ACTION_TYPE.MysteryBox,
                iValue: (int)vItem.a_eGrade,
                vTarget: vItem
            );
        }
        else if (m_vPrize.HasKnownResource)
        {
            // All announcements about resources are of the kind "Level", and their target is the amount.
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Resource,
                SHOW_KIND.Level,
                SHOW_ACTION_TYPE.MysteryBox,
                iValue: (int)m_vPrize.Resource,
                vTarget: m_vPrize.Count
            );
        }
    }

    /// <summary>Called by the Escape key.</summary>
    public void CloseIfFinished()
    {
        if (CanClose())
            CloseBOX();
    }

    /// <summary>
    /// Closes the popup. Then the game may suggest to equip the prize, and saves what missions have counted.
    /// </summary>
    public void CloseBOX()
    {
        CurrentScreen?.DestroyUI(Owner);
        CurrentScreen?.HideMenu(bHide: false);
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl();

        if (m_bMissionUpdate)
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            Account.Start(Account.DoAPI_MISSIONS_UPDATE(onFinish: null));
        }
    }

    private void SetStep(STEP eSTEP)
    {
        m_eSTEP = eSTEP;
        foreach (var vButton in m_vButtons)
            vButton.Usable = CanClose();
    }

    /// <summary>Plays an animation of the show, or goes to its end at once if the player skips the show.</summary>
    private void Play(Tween vTween)
    {
        m_vPlayingTween = vTween;
        vTween.Restart();
        if (m_isSkipped)
            vTween.Finish();
    }
}

/// <summary>A slot of the mystery box. It shows the prize or a fake.</summary>
public class MysterySlot : KQ_SimpleComp
{
    /// <summary>Parent of everything that is shown when the slot has a result.</summary>
    [Needed]
    public SceneObject m_vContent = null!;

    [Needed]
    public KQ_ItemCtrl m_vItemCtrl = null!;

    /// <summary>Marks an especially good prize.</summary>
    [Needed]
    public SceneObject m_vHitMark = null!;

    /// <summary>Name of the prize. Only the slot in the middle has it.</summary>
    public Label? m_vName;

    /// <summary>Lets a fake disappear.</summary>
    [Needed]
    public Tween m_vFakeTween = null!;

    /// <summary>Lets the prize fly to the middle.</summary>
    [Needed]
    public Tween m_vFinalTween = null!;

    private MysteryResult? m_vResult;

    /// <summary>Sets what the slot contains. <see cref="ShowResult"/> shows it.</summary>
    public void SetResult(MysteryResult? vResult) => m_vResult = vResult;

    /// <summary>Empties the slot, and resets its animations.</summary>
    public void Empty()
    {
        m_vResult = null;
        m_vContent.SetActive(false);
        m_vFakeTween.ResetToStart();
        m_vFinalTween.ResetToStart();
    }

    /// <summary>Shows what the slot contains: the prize, or a fake that the player does not get.</summary>
    public void ShowResult()
    {
        if (m_vResult == null)
            return;

        m_vContent.SetActive(true);
        m_vHitMark.SetActive(m_vResult.IsHit);
        m_vItemCtrl.ResetToEmpty();
        if (m_vResult.Item != null)
            m_vItemCtrl.ResetITEM(m_vResult.Item, KQ_InventoryIconType.big);
        else
            m_vItemCtrl.ResetRecourceItem(m_vResult.Resource, m_vResult.Count);

        m_vName.OrNull()?.Text = m_vResult.Name;
    }
}
