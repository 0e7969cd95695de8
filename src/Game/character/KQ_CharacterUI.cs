namespace Orvane.Game;

/// <summary>
/// The screen on which the player creates and chooses a character: three heroes sit in the town, and one steps forward.
/// </summary>
public partial class KQ_CharacterUI : KQ_UIBaseEx
{
    public const string m_strEnableBackButtonFN = nameof(EnableBackButton);
    public const string m_strAccountCreateFN = nameof(OnAccountCreate);
    public const string m_strDoLoadDataFN = nameof(DoLoadData);
    public const string m_strSignoutFN = nameof(KQ_AccountMGR.SignoutFirebase);

    private const int SlotCount = 3;

    /// <summary>The parts of the screen, by <see cref="UIs"/>.</summary>
    public SceneObject?[]? m_vUIs;

    /// <summary>The account's slot of each seat; without it they are the same.</summary>
    public byte[]? m_vSlotToChar;

    /// <summary>The seat of each of the account's slots.</summary>
    public byte[]? m_vCharToSlot;

    /// <summary>Opens the intro stage; one is made if there is none.</summary>
    public KQ_StageCtrl? m_vStageCTRL;

    /// <summary>The player's nickname.</summary>
    public Label? m_vNickName;

    /// <summary>The caption of the start button.</summary>
    public LocalizedLabel? m_vStartCaption;

    private readonly KQ_CharacterCtrl?[] m_vCHARs = new KQ_CharacterCtrl?[SlotCount];
    private readonly int[] m_vAncientID = new int[SlotCount];
    private bool m_bEnableBackButton = true;
    private byte m_btSlotIndex;
    private bool m_bBusy;
    private bool m_bLeaving;
    private bool m_bShowsAccount = true;
    private Coroutine? m_vCreation;

    public enum UIs
    {
        button_set,
        prev_btn,
        next_btn,
        character_info,
        count,
    }

    /// <summary>
    /// The player is online from here on, so that notices and a takeover by another device reach this screen.
    /// </summary>
    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE && a_vAccountCtrl.a_lSerialNO > 0;

    public KQ_CharacterCtrl? a_vCHAR => m_vCHARs[m_btSlotIndex].OrNull();

    public KQ_AccountCtrl a_vAccountCtrl => Account;

    private KQ_CharacterDB? RecordInFront => a_vAccountCtrl.GetCharacterDB(SlotToChar(m_btSlotIndex));

    public SceneObject? GetUI(UIs eUI) => m_vUIs?.ElementAtOrDefault((int)eUI).OrNull();

    public byte SlotToChar(byte btSlot) => btSlot < m_vSlotToChar?.Length ? m_vSlotToChar[btSlot] : btSlot;

    public byte CharToSlot(byte btChar) => btChar < m_vCharToSlot?.Length ? m_vCharToSlot[btChar] : btChar;

    public void EnableBackButton(bool bEnable) => m_bEnableBackButton = bEnable;

    public override void EnableINPUT(bool bEnable)
    {
        // A login of the room also gives input back, and may fall into a walk.
        bEnable &= !m_bChanging;
        GetUI(UIs.button_set)?.SetActive(bEnable);
        GetUI(UIs.character_info)?.SetActive(bEnable);
        if (bEnable)
            ResetCharInfo();

        m_bEnableBackButton = bEnable;
        SetCharColliderPOS();
        base.EnableINPUT(bEnable);
    }

    /// <summary>Creates the hero in front, or starts playing with him.</summary>
    public void UpdateAccountAndLoadScene()
    {
        if (!m_bBusy && !m_bChanging && RecordInFront is { } vRecord)
            Start(StartWith(vRecord));
    }

    public void DoLoadData(SceneObject? vWaitUI, bool bChanged) => m_vCreation = Start(CallAPIs(vWaitUI, bChanged));

    public void OnAccountCreate(SceneObject? vWaitUI, bool bChanged)
    {
        if (!KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            OnAPIComplete(vWaitUI, bChanged);
            return;
        }

        Leave(vWaitUI, bChanged);
        (
            m_vStageCTRL.OrNull()
            ?? KQ_StageCtrl.ForIntro(Owner, Owner.Find<KQ_SceneLoader>().OrNull() ?? Owner.Add<KQ_SceneLoader>())
        ).LoadScene();
    }

    public void OnAPIComplete(SceneObject? vWaitUI, bool bChanged)
    {
        Leave(vWaitUI, bChanged);
        KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
    }

    public override void OnTouchBackButton()
    {
        if (!m_bEnableBackButton || !Input.Back)
            return;

        if (a_vAccountCtrl.GetCharacterDB()?.a_lSerialNO > 0 && !KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            EnableBackButton(false);
            a_vAccountCtrl.SaveSelectedHero();
            KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
        }
        else
        {
            AskToSignOut();
        }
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

    protected override void OnCreate()
    {
        base.OnCreate();
        m_btSlotIndex = CharToSlot(a_vAccountCtrl.a_btSlotIndex);
        if (m_btSlotIndex >= SlotCount)
            m_btSlotIndex = (byte)KQ_Util.Random(SlotCount);

        m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimUISit;
        (m_fMainActionTime, m_fSitActionTime) = (m_fMainActionInterval, m_fSitActionInterval);
        KQ_AccountMGR.a_inst.a_vRaidConfig = null;
        KQ_AccountMGR.a_inst.a_vTerritoryConfig = null;
        InActiveDrag();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitCamera3D();
        ShowAccount();
        a_vAccountCtrl.SaveMiniGameIfPlayed();
        if (a_bUseNET)
            InitGameSession();
    }

    protected override void OnFrame()
    {
        // The account may also be loaded afresh behind this screen's back, after it has fallen out of sync.
        if (!a_vAccountCtrl.a_bDBSync)
            m_bShowsAccount = false;
        else if (!m_bShowsAccount && !m_bBusy && !m_bChanging && !a_vAccountCtrl.m_bAPIProcess)
            ShowAccount();

        if (m_strLanguage != Localization.Language && !m_bChanging)
            ResetCharInfo();

        FollowArrows();
        UpdateCamera();
        if (m_vUICamera.OrNull() is { Enabled: true })
        {
            UpdateMainAction();
            UpdateSitAction();
        }

        base.OnFrame();
    }

    private void ShowAccount()
    {
        m_bShowsAccount = m_bChanging = true;
        m_vNickName.OrNull()?.Text = a_vAccountCtrl.a_strNickName;
        EnableINPUT(false);
        InitCHARs();
    }

    private IEnumerator StartWith(KQ_CharacterDB vRecord)
    {
        var (btSlot, btBefore) = (SlotToChar(m_btSlotIndex), a_vAccountCtrl.a_btSlotIndex);
        var (vWaitUI, bChanged) = (BeginWaitUI(), btSlot != btBefore);
        m_bBusy = true;
        a_vAccountCtrl.ResetSlotIndex(btSlot);
        EnableBackButton(false);
        if (vRecord.a_lSerialNO > 0)
        {
            yield return a_vAccountCtrl.DoAPI_CHARACTER_SELECT(
                btSlot,
                CreateEventDelegate(this, m_strAccountCreateFN, vWaitUI, bChanged)
            );
        }
        else if (KQ_ItemGroupData.GetItemGroupData(m_vAncientID[m_btSlotIndex]) is { } vSet)
        {
            var onCreated = CreateEventDelegate(this, m_strDoLoadDataFN, vWaitUI, bChanged);
            yield return a_vAccountCtrl.DoAPI_CREATE_CHAR(btSlot, vSet.a_eCategoryID, vSet.a_eElement, onCreated);
            yield return m_vCreation;
        }

        if (m_bLeaving)
            yield break;

        // No completion came, so nothing else would give the screen back.
        DestroyUI(vWaitUI);
        a_vAccountCtrl.ResetSlotIndex(btBefore);
        m_bBusy = false;
        EnableBackButton(true);
        ResetCharInfo();
    }

    private IEnumerator CallAPIs(SceneObject? vWaitUI, bool bChanged)
    {
        yield return SaveAncientForce();
        yield return a_vAccountCtrl.DoAPI_CREATE_CHAR_LOAD_DATA(
            CreateEventDelegate(this, m_strAccountCreateFN, vWaitUI, bChanged)
        );
    }

    private IEnumerator SaveAncientForce() =>
        a_vAccountCtrl.DoAPI_SAVE_CHAR_ANCIENT(m_vAncientID[CharToSlot(a_vAccountCtrl.a_btSlotIndex)], false, null);

    private void Leave(SceneObject? vWaitUI, bool bChanged)
    {
        m_bLeaving = true;
        DestroyUI(vWaitUI);
        if (bChanged)
        {
            KQ_ShiftItemMGR.a_inst.ClearCache();
            ForgetNewSkills();
        }
    }
}
