namespace Orvane.Game;

/// <summary>
/// Statue of the arena's champion in the town. It loads the champion again whenever the service has updated the
/// ranking.
/// </summary>
public class KQ_ChampionSculptureCtrl : KQ_Component
{
    /// <summary>Reacts to clicks on the statue. Only enabled while there is a champion.</summary>
    [Needed]
    public Collider m_vSculptureCapsuleCollider = null!;

    /// <summary>Material of the whole statue.</summary>
    [Needed]
    public Material m_vStone = null!;

    /// <summary>Shows the champion's title and name.</summary>
    [Needed]
    public SceneObject m_vPlate = null!;

    [Needed]
    public Label m_vName = null!;

    /// <summary>Symbol of the champion's guild: [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vGuildSymbol = [];

    /// <summary>Shortest time in seconds between two loads of the champion.</summary>
    private const float MinRefreshSeconds = 10;

    /// <summary>True while the champion is being loaded.</summary>
    private bool m_bRefreshFlag = true;

    private bool m_bUseChampion = true;
    private KQ_CharacterCtrl? m_vChampionCtrl;

    /// <summary>The hero whom the statue shows, or 0.</summary>
    private long m_lShownCharNo;

    /// <summary>Server time at which the champion is loaded again.</summary>
    private double m_dRefreshTime;

    public bool a_bSculptureColliderEnable
    {
        set => m_vSculptureCapsuleCollider.Enabled = value;
    }

    /// <summary>Whether the champion's class and gear have to be loaded.</summary>
    public bool canParseRemain { get; private set; }

    public byte a_btGameDB { get; private set; }

    public long a_lCharNo { get; private set; }

    public long a_lEXP { get; private set; }

    /// <summary>Seconds until the champion is loaded again.</summary>
    public float a_fRefreshTime => (float)(m_dRefreshTime - Account.a_dServerSeconds);

    public string a_strName { get; private set; } = "";

    public string a_strGuildName { get; private set; } = "";

    public int a_iGuildSymbol { get; private set; } = KQ_GuildListBase.NoSymbol;

    public KQ_ClassType a_eClassType { get; private set; }

    public KQ_GearItem?[] a_vGEARs { get; private set; } = [];

    public bool UseChampionCtrl() => m_bUseChampion;

    /// <summary>Decides whether the town shows the champion. Clicks do nothing until the statue is there.</summary>
    public void ResetSculpture(bool bUse)
    {
        m_bUseChampion = bUse;
        a_bSculptureColliderEnable = false;
    }

    /// <summary>
    /// Reads who is the champion, and when to load the champion again. Removes the statue if there is none.
    /// </summary>
    public void ParseHeader(JsonNode vRow)
    {
        // The champion is no longer being loaded.
        m_bRefreshFlag = false;
        int iSecondsToUpdate = KQ_JSONCtrl.GetINT(vRow, "Rank Second");
        m_dRefreshTime = Account.a_dServerSeconds + Math.Max(MinRefreshSeconds, iSecondsToUpdate);

        a_lCharNo = KQ_JSONCtrl.GetLONG(vRow, "Char No");
        a_strName = KQ_JSONCtrl.Get(vRow, "NickName", "");
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vRow, "GameDB");

        bool bHasChampion = a_lCharNo != 0;
        if (!bHasChampion)
            RemoveFigure();
        canParseRemain = bHasChampion && a_lCharNo != m_lShownCharNo;
    }

    /// <summary>Reads the champion's class, guild and gear. Returns false if the reply contains no gear.</summary>
    public bool ParseRemain(JsonNode vReply)
    {
        var vHead = vReply.Rows("table0").FirstOrDefault();
        if (vHead == null)
            return false;

        a_lEXP = KQ_JSONCtrl.GetLONG(vHead, "EXP");
        a_eClassType = (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID");
        a_strGuildName = KQ_JSONCtrl.Get(vHead, "Guild Name", "");
        a_iGuildSymbol = KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", KQ_GuildListBase.NoSymbol);
        a_vGEARs = [.. vReply.Rows("table1").Select(KQ_AccountCtrl.ReadFriendGear)];
        return a_vGEARs.Length > 0;
    }

    /// <summary>
    /// Makes a statue from a hero: equips the champion's gear, and gives all parts the material of stone.
    /// </summary>
    /// <param name="fDockingPOS">Height of the name above the statue.</param>
    public void ResetChampionSculture(KQ_CharacterCtrl? vChar, KQ_CharacterDB vRecord, float fScale, float fDockingPOS)
    {
        if (!vChar.Exists())
            return;

        RemoveFigure();
        m_vChampionCtrl = vChar;
        m_lShownCharNo = a_lCharNo;

        // Without health, the figure would count as dead.
        vChar.a_iHP = 1;
        Array.ForEach(a_vGEARs, vGear => vRecord.EquipGEAR(vGear));
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
        {
            string? strMesh = vRecord.GetGearItem(ePart)?.a_vItemData?.a_strMeshPack;
            vChar.ResetMeshPart((byte)ePart, strMesh, vMeshPartsCtrls: null);
        }

        foreach (var vRenderer in vChar.Owner.FindAll<Renderer>())
            vRenderer.Materials = [.. vRenderer.Materials.Select(_ => m_vStone)];

        vChar.Owner.Get<Animator>().OrNull()?.Speed = 0;
        vChar.ResetSCALE(fScale);
        ShowPlate(fHeight: vChar.a_fHeight + fDockingPOS);
        a_bSculptureColliderEnable = true;
    }

    /// <summary>Shows the champion's name and guild above the statue.</summary>
    private void ShowPlate(float fHeight)
    {
        m_vPlate.LocalPosition = Vector3.UnitY * fHeight;
        m_vPlate.Rotation = Quaternion.Identity;
        m_vPlate.SetActive(true);
        m_vName.Text = a_strName;
        var vFrame = m_vGuildSymbol[1];
        vFrame.Owner.SetActive(a_iGuildSymbol >= 0);
        GuildUiHelper.ShowSymbol(a_iGuildSymbol, m_vGuildSymbol);
    }

    /// <summary>
    /// Opens the popup with the champion's blessing if a click has hit the statue. Returns whether it has been opened.
    /// </summary>
    public bool HitTest(Ray vRay)
    {
        var vCollider = m_vSculptureCapsuleCollider;
        bool bIsHit = vCollider.Enabled && vCollider.Raycast(vRay, float.PositiveInfinity, out _);
        if (!bIsHit)
            return false;

        return CurrentScreen?.OnOpenSculptureExplanCTRL(CreateEventDelegate(this, nameof(TryCallAPI))) == true;
    }

    /// <summary>Requests the champion's blessing, a buff for the player's hero.</summary>
    public void TryCallAPI() =>
        Start(Account.DoAPI_SAVE_BUFFS((int)KQ_BuffID.GodOfFight, CreateEventDelegate(this, nameof(ShowBlessing))));

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateRefreshTime();
    }

    private void UpdateRefreshTime()
    {
        if (a_fRefreshTime <= 0 && !m_bRefreshFlag && CurrentScreen is KQ_SquareUI vTown)
            Start(DoRefresh(vTown));
    }

    /// <summary>Loads the champion again.</summary>
    private IEnumerator DoRefresh(KQ_SquareUI vTown)
    {
        m_bRefreshFlag = true;
        yield return Start(vTown.LoadChampion(vWaitUI: null));
    }

    /// <summary>Tells the player that the hero has got the buff.</summary>
    private void ShowBlessing()
    {
        if (Account.GetCharacterDB()?.a_vBuffCMD.GetBuff((int)KQ_BuffID.GodOfFight) == null)
            return;

        Sounds.Play("ui_reward");
        GuildUiHelper.ShowToast("text_key_statue_blessed");
    }

    private void RemoveFigure()
    {
        m_vChampionCtrl.OrNull()?.Owner.Destroy();
        m_vPlate.SetActive(false);
        m_lShownCharNo = 0;
        a_bSculptureColliderEnable = false;
    }
}
