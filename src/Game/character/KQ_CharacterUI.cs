namespace Orvane.Game;

/// <summary>The screen on which the player creates and chooses a character: one card a class.</summary>
public partial class KQ_CharacterUI : KQ_UIBaseEx
{
    /// <summary>The cards of the three slots, in order.</summary>
    [Needed] public CharacterCard[] m_vCards = [];

    /// <summary>The player's nickname.</summary>
    public Label? m_vNickName;

    /// <summary>Loads the scene that the chosen character starts in.</summary>
    [Needed] public KQ_SceneLoader m_vSceneLoader = null!;

    private bool m_bEnableBackButton = true;
    private bool m_bBusy;
    private bool m_bShowsAccount;

    /// <summary>The player is online from here on, so that notices and a takeover by another device reach this screen.</summary>
    public override bool a_bUseNET => !KQ_ResMGR.a_inst.a_bOFFLINE && Account.a_lSerialNO > 0;

    private static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    public void EnableBackButton(bool bEnable) => m_bEnableBackButton = bEnable;

    /// <summary>Creates the slot's character, or starts playing with the one that is there.</summary>
    public void OnCard(int iSlot)
    {
        if (!m_bBusy)
            Start(UseSlot((byte)iSlot));
    }

    public override void OnTouchBackButton()
    {
        if (m_bEnableBackButton && Input.Back)
            OnQuitApplication();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_AccountMGR.a_inst.a_vRaidConfig = null;
        KQ_AccountMGR.a_inst.a_vTerritoryConfig = null;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Refresh();
        if (a_bUseNET)
            InitGameSession();
    }

    // The account may also be loaded afresh behind this screen's back, after it has fallen out of sync.
    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Account.a_bDBSync)
            m_bShowsAccount = false;
        else if (!m_bShowsAccount)
            Refresh();
    }

    private IEnumerator UseSlot(byte btSlot)
    {
        var btBefore = Account.a_btSlotIndex;
        m_bBusy = true;
        EnableBackButton(false);
        try
        {
            Account.ResetSlotIndex(btSlot);
            yield return Account.GetCharacterDB()?.a_lSerialNO > 0
                ? Account.DoAPI_CHARACTER_SELECT(btSlot, CreateEventDelegate(this, nameof(EnterWorld)))
                : Create(btSlot);
            if (Account.m_bAPIResultFail)
                Account.ResetSlotIndex(btBefore);
        }
        finally
        {
            m_bBusy = false;
            EnableBackButton(true);
        }

        Refresh();
    }

    private IEnumerator Create(byte btSlot)
    {
        var eInfluence = (KQ_InfluenceType)Chance.Range((int)KQ_InfluenceType.Andarasa, (int)KQ_InfluenceType.Count);
        var eElement = (KQ_ElementType)Chance.Range(0, (int)KQ_ElementType.Count);
        yield return Account.DoAPI_CREATE_CHAR(btSlot, eInfluence, eElement, null);
        if (Account.m_bAPIResultFail)
            yield break;

        var vWaitUI = BeginWaitUI(KQ_AccountCtrl.m_strWaitUI);
        yield return Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_CREATE_CHAR_LOAD_DATA, vWaitUI, [null]);
        DestroyUI(vWaitUI);
        m_vCards[btSlot].Cheer();
    }

    private void EnterWorld()
    {
        if (KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
            KQ_StageCtrl.ForIntro(Owner, m_vSceneLoader).LoadScene();
        else
            KQ_ResMGR.a_inst.LoadScene("ui_castle_town01");
    }

    private void Refresh()
    {
        m_bShowsAccount = true;
        m_vNickName.OrNone()?.Text = Account.a_strNickName;
        a_vTopMenu.OrNone()?.ResetTopValue();
        for (byte btSlot = 0; btSlot < m_vCards.Length; btSlot++)
            m_vCards[btSlot].Show(Account.GetCharacterDB(btSlot), btSlot == Account.a_btSlotIndex);
    }
}
