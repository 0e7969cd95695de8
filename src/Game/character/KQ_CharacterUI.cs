namespace Orvane.Game;

/// <summary>
/// The screen on which the player selects or creates a hero. Three heroes sit in the town, and the selected one stands
/// in front of them.
/// </summary>
public partial class KQ_CharacterUI : KQ_UIBaseEx
{
    // Names of methods that callbacks call.
    public const string m_strEnableBackButtonFN = nameof(EnableBackButton);
    public const string m_strAccountCreateFN = nameof(OnAccountCreate);
    public const string m_strDoLoadDataFN = nameof(DoLoadData);
    public const string m_strSignoutFN = nameof(KQ_AccountMGR.SignoutFirebase);

    private const int SlotCount = 3;

    /// <summary>Parts of the screen. The index is a <see cref="UIs"/>.</summary>
    public SceneObject?[]? m_vUIs;

    /// <summary>
    /// Slot of the account whose hero sits in each seat. Without this list, slots and seats have the same numbers.
    /// </summary>
    public byte[]? m_vSlotToChar;

    /// <summary>Seat of the hero in each slot of the account.</summary>
    public byte[]? m_vCharToSlot;

    /// <summary>Opens the intro stage. Created when needed.</summary>
    public KQ_StageCtrl? m_vStageCTRL;

    /// <summary>The player's nickname.</summary>
    public Label? m_vNickName;

    /// <summary>The caption of the start button.</summary>
    public LocalizedLabel? m_vStartCaption;

    // Figures of the heroes, by seat.
    private readonly KQ_CharacterCtrl?[] m_vCHARs = new KQ_CharacterCtrl?[SlotCount];

    // Ids of the ancient sets that the heroes have or would begin with, by seat. 0 if there is none.
    private readonly int[] m_vAncientID = new int[SlotCount];
    private bool m_bEnableBackButton = true;

    // Seat of the selected hero.
    private byte m_btSlotIndex;

    // True from the moment when the player presses the start button until the next screen loads or the request fails.
    private bool m_bBusy;

    // True once the next screen loads.
    private bool m_bLeaving;

    // Saves the ancient set of a new hero and loads the hero.
    private Coroutine? m_vCreation;

    public enum UIs
    {
        button_set,
        prev_btn,
        next_btn,
        character_info,
        count,
    }

    /// <summary>Figure of the selected hero.</summary>
    public KQ_CharacterCtrl? a_vCHAR => m_vCHARs[m_btSlotIndex].OrNull();

    public KQ_AccountCtrl a_vAccountCtrl => Account;

    private KQ_CharacterDB? SelectedHero => a_vAccountCtrl.GetCharacterDB(SlotToChar(m_btSlotIndex));

    public SceneObject? GetUI(UIs eUI) => m_vUIs?.ElementAtOrDefault((int)eUI).OrNull();

    /// <summary>Returns the slot of the account whose hero sits in the seat.</summary>
    public byte SlotToChar(byte btSlot) => btSlot < m_vSlotToChar?.Length ? m_vSlotToChar[btSlot] : btSlot;

    /// <summary>Returns the seat of the hero in the slot of the account.</summary>
    public byte CharToSlot(byte btChar) => btChar < m_vCharToSlot?.Length ? m_vCharToSlot[btChar] : btChar;

    /// <summary>Lets the back key work, or ignores it while the game is busy.</summary>
    public void EnableBackButton(bool bEnable) => m_bEnableBackButton = bEnable;

    /// <summary>
    /// Shows the buttons and the information about the selected hero while the player can use them. They are hidden
    /// while the heroes walk.
    /// </summary>
    public override void EnableINPUT(bool bEnable)
    {
        GetUI(UIs.button_set)?.SetActive(bEnable);
        GetUI(UIs.character_info)?.SetActive(bEnable);
        if (bEnable)
            ResetCharInfo();

        m_bEnableBackButton = bEnable;

        // Now another hero may stand in front, and get the clicks there.
        SetCharColliderPOS();
        base.EnableINPUT(bEnable);
    }

    /// <summary>Called by the start button: begins to play with the selected hero, or creates it first.</summary>
    public void UpdateAccountAndLoadScene()
    {
        if (m_bBusy || m_bChanging)
            return;

        if (SelectedHero is { } vHero)
            Start(SelectOrCreate(vHero));
    }

    /// <summary>Called when the service has created the new hero.</summary>
    /// <param name="vWaitUI">The popup that is shown while the player waits.</param>
    /// <param name="bChanged">True if the player has played with another hero before.</param>
    public void DoLoadData(SceneObject? vWaitUI, bool bChanged) => m_vCreation = Start(CallAPIs(vWaitUI, bChanged));

    /// <summary>
    /// Called when the hero is selected and loaded. Opens the intro stage for a new player, and otherwise the town.
    /// </summary>
    public void OnAccountCreate(SceneObject? vWaitUI, bool bChanged)
    {
        if (!KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            OnAPIComplete(vWaitUI, bChanged);
            return;
        }

        PrepareToLeave(vWaitUI, bChanged);
        var vIntro = m_vStageCTRL.OrNull() ?? CreateIntro();
        vIntro.LoadScene();
    }

    private KQ_StageCtrl CreateIntro()
    {
        var vLoader = Owner.Find<KQ_SceneLoader>().OrNull() ?? Owner.Add<KQ_SceneLoader>();
        return KQ_StageCtrl.ForIntro(Owner, vLoader);
    }

    /// <summary>Opens the town.</summary>
    public void OnAPIComplete(SceneObject? vWaitUI, bool bChanged)
    {
        PrepareToLeave(vWaitUI, bChanged);
        KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
    }

    /// <summary>
    /// Handles the back key. It leads back to the town, with the hero that the player had before. If the player has
    /// none yet, they are asked whether to sign out.
    /// </summary>
    public override void OnTouchBackButton()
    {
        if (!m_bEnableBackButton || !Input.Back)
            return;

        // Before the intro, the player can't go to the town.
        var bHasHero = a_vAccountCtrl.GetCharacterDB()?.a_lSerialNO > 0;
        if (!bHasHero || KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            AskToSignOut();
            return;
        }

        EnableBackButton(false);
        KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
    }

    public void AskToSignOut() =>
        MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get("text_key_ui_logout_check"),
            [m_strOkKEY, "text_key_ui_cancel"],
            [
                [
                    CreateEventDelegate(this, m_strEnableBackButtonFN, false),
                    CreateEventDelegate(KQ_AccountMGR.a_inst, m_strSignoutFN),
                ],
            ],
            bTimer: true
        );

    /// <summary>Selects the hero with whom the player has played last, and prepares the animations.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();

        // The heroes sit in another order than the slots of the account. An account without a hero begins with a random
        // one.
        m_btSlotIndex = CharToSlot(a_vAccountCtrl.a_btSlotIndex);
        if (m_btSlotIndex >= SlotCount)
            m_btSlotIndex = (byte)KQ_Util.Random(SlotCount);

        m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimUISit;
        m_fMainActionTime = m_fMainActionInterval;
        m_fSitActionTime = m_fSitActionInterval;

        // What the player has chosen for raids and territories was for the hero before.
        KQ_AccountMGR.a_inst.a_vRaidConfig = null;
        KQ_AccountMGR.a_inst.a_vTerritoryConfig = null;

        // Drags turn only the selected hero.
        InActiveDrag();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitCamera3D();
        ShowAccount();
        a_vAccountCtrl.SaveMiniGameIfPlayed();
    }

    /// <summary>
    /// Translates the information about the hero if the language has changed, and lets the heroes play animations now
    /// and then.
    /// </summary>
    protected override void OnFrame()
    {
        if (m_strLanguage != Localization.Language && !m_bChanging)
            ResetCharInfo();

        UpdateCamera();
        if (m_vUICamera.OrNull() is { Enabled: true })
        {
            UpdateMainAction();
            UpdateSitAction();
        }

        base.OnFrame();
    }

    /// <summary>
    /// Shows the player's name and heroes. The player can act when the selected hero is at the front.
    /// </summary>
    private void ShowAccount()
    {
        m_bChanging = true;
        m_vNickName.OrNull()?.Text = a_vAccountCtrl.a_strNickName;
        EnableINPUT(false);
        InitCHARs();
    }

    /// <summary>
    /// Selects the hero, or creates it first, and then opens the next screen. If that fails, the player can act again.
    /// </summary>
    private IEnumerator SelectOrCreate(KQ_CharacterDB vHero)
    {
        // The account's slots can be in another order than the seats on this screen.
        var btSlot = SlotToChar(m_btSlotIndex);
        var btOldSlot = a_vAccountCtrl.a_btSlotIndex;
        var bChanged = btSlot != btOldSlot;
        var vWaitUI = BeginWaitUI();
        m_bBusy = true;
        a_vAccountCtrl.ResetSlotIndex(btSlot);
        EnableBackButton(false);

        var bExists = vHero.a_lSerialNO > 0;
        yield return bExists ? SelectExisting(btSlot, vWaitUI, bChanged) : CreateNew(btSlot, vWaitUI, bChanged);

        // After a success, the next screen replaces this one. After a failure, the player stays here.
        if (!m_bLeaving)
            UndoSelection(vWaitUI, btOldSlot);
    }

    /// <summary>
    /// Tells the service to select a hero. After that, <see cref="OnAccountCreate"/> opens the next screen.
    /// </summary>
    private IEnumerator SelectExisting(byte btSlot, SceneObject? vWaitUI, bool bChanged)
    {
        var onSelected = CreateEventDelegate(this, m_strAccountCreateFN, vWaitUI, bChanged);
        return a_vAccountCtrl.DoAPI_CHARACTER_SELECT(btSlot, onSelected);
    }

    /// <summary>
    /// Tells the service to create a hero. After that, <see cref="DoLoadData"/> loads the hero and opens the next
    /// screen.
    /// </summary>
    private IEnumerator CreateNew(byte btSlot, SceneObject? vWaitUI, bool bChanged)
    {
        if (KQ_ItemGroupData.GetItemGroupData(m_vAncientID[m_btSlotIndex]) is not { } vSet)
            yield break;

        var onCreated = CreateEventDelegate(this, m_strDoLoadDataFN, vWaitUI, bChanged);
        yield return a_vAccountCtrl.DoAPI_CREATE_CHAR(btSlot, vSet.a_eCategoryID, vSet.a_eElement, onCreated);

        // If the hero was created, DoLoadData has started this.
        yield return m_vCreation;
    }

    /// <summary>Selects the hero again with whom the player has played before, and lets the player act.</summary>
    private void UndoSelection(SceneObject? vWaitUI, byte btOldSlot)
    {
        DestroyUI(vWaitUI);
        a_vAccountCtrl.ResetSlotIndex(btOldSlot);
        m_bBusy = false;
        EnableBackButton(true);
        ResetCharInfo();
    }

    /// <summary>Selects the ancient set of the new hero, and then loads the hero.</summary>
    private IEnumerator CallAPIs(SceneObject? vWaitUI, bool bChanged)
    {
        yield return SaveAncientForce();
        var onLoaded = CreateEventDelegate(this, m_strAccountCreateFN, vWaitUI, bChanged);
        yield return a_vAccountCtrl.DoAPI_CREATE_CHAR_LOAD_DATA(onLoaded);
    }

    private IEnumerator SaveAncientForce()
    {
        var btSeat = CharToSlot(a_vAccountCtrl.a_btSlotIndex);
        return a_vAccountCtrl.DoAPI_SAVE_CHAR_ANCIENT(m_vAncientID[btSeat], useTicket: false, vResponse: null);
    }

    /// <summary>
    /// Closes the wait popup. If the hero is another one, also forgets what was stored about the old one.
    /// </summary>
    private void PrepareToLeave(SceneObject? vWaitUI, bool bChanged)
    {
        m_bLeaving = true;
        DestroyUI(vWaitUI);
        if (!bChanged)
            return;

        KQ_ShiftItemMGR.a_inst.ClearCache();
        HideNewSkillMark();
    }
}
