namespace Orvane.Game;

/// <summary>
/// The arena's champion in stone, on the town's fountain. It asks again whenever the ranking has been made anew.
/// </summary>
public class KQ_ChampionSculptureCtrl : KQ_Component
{
    /// <summary>What a click meets. It is enabled only while a figure stands.</summary>
    [Needed]
    public Collider m_vSculptureCapsuleCollider = null!;

    /// <summary>What the whole figure is made of.</summary>
    [Needed]
    public Material m_vStone = null!;

    /// <summary>Carries the title and the name.</summary>
    [Needed]
    public SceneObject m_vPlate = null!;

    [Needed]
    public Label m_vName = null!;

    /// <summary>Mark and frame of his guild.</summary>
    [Needed]
    public Sprite[] m_vGuildSymbol = [];

    private const float ShortestPause = 10;

    private bool m_bRefreshFlag = true;
    private bool m_bUseChampion = true;
    private KQ_CharacterCtrl? m_vChampionCtrl;
    private long m_lStandingCharNo;

    // He may have dressed anew since then.
    private bool m_bRecalled;
    private double m_dRefreshAt;

    public bool a_bSculptureColliderEnable
    {
        set => m_vSculptureCapsuleCollider.Enabled = value;
    }

    /// <summary>The last header named another champion than the one who stands here.</summary>
    public bool canParseRemain { get; private set; }

    public byte a_btGameDB { get; private set; }

    public long a_lCharNo { get; private set; }

    public long a_lEXP { get; private set; }

    public float a_fRefreshTime => (float)(m_dRefreshAt - Account.a_dServerSeconds);

    public string a_strName { get; private set; } = "";

    public string a_strGuildName { get; private set; } = "";

    public int a_iGuildSymbol { get; private set; } = -1;

    public KQ_ClassType a_eClassType { get; private set; }

    public KQ_GearItem?[] a_vGEARs { get; private set; } = [];

    private static LastSeen Last => Client.State<LastSeen>();

    public bool UseChampionCtrl() => m_bUseChampion;

    public void ResetSculpture(bool bUse) => (m_bUseChampion, a_bSculptureColliderEnable) = (bUse, false);

    /// <summary>
    /// Takes the champion of the last visit, who stands there until the service has told who it is now, and what he
    /// wears. False on the first visit.
    /// </summary>
    public bool Recall()
    {
        if (Last is not { m_vHeader: { } vHeader, m_vDetails: { } vDetails })
            return false;

        ParseHeader(vHeader);
        m_bRecalled = true;
        return ParseRemain(vDetails);
    }

    public void ParseHeader(JsonNode vRow)
    {
        // An unchanged champion too has a next ranking to wait for.
        m_dRefreshAt = Account.a_dServerSeconds + Math.Max(ShortestPause, KQ_JSONCtrl.GetINT(vRow, "Rank Second"));
        m_bRefreshFlag = false;
        var lCharNo = KQ_JSONCtrl.GetLONG(vRow, "Char No");
        canParseRemain = lCharNo != 0 && (m_bRecalled || lCharNo != m_lStandingCharNo);
        m_bRecalled = false;
        Last.m_vHeader = vRow;
        if (lCharNo == 0)
            RemoveFigure();
        (a_lCharNo, a_strName, a_btGameDB) = (
            lCharNo,
            KQ_JSONCtrl.Get(vRow, "NickName", ""),
            KQ_JSONCtrl.GetBYTE(vRow, "GameDB")
        );
    }

    public bool ParseRemain(JsonNode vReply)
    {
        if (vReply.Rows("table0") is not [var vHead, ..])
            return false;

        (a_lEXP, a_eClassType) = (
            KQ_JSONCtrl.GetLONG(vHead, "EXP"),
            (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID")
        );
        (a_strGuildName, a_iGuildSymbol) = (
            KQ_JSONCtrl.Get(vHead, "Guild Name", ""),
            KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", -1)
        );
        a_vGEARs = [.. vReply.Rows("table1").Select(KQ_AccountCtrl.ReadFriendGear)];
        Last.m_vDetails = vReply;
        return a_vGEARs.Length > 0;
    }

    /// <summary>Dresses the figure and turns it to stone, in the place of the one before.</summary>
    public void ResetChampionSculture(KQ_CharacterCtrl? vChar, KQ_CharacterDB vRecord, float fScale, float fDockingPOS)
    {
        if (!vChar.Exists())
            return;

        RemoveFigure();
        (m_vChampionCtrl, m_lStandingCharNo) = (vChar, a_lCharNo);
        vChar.a_iHP = 1;
        Array.ForEach(a_vGEARs, vGear => vRecord.EquipGEAR(vGear));
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
            vChar.ResetMeshPart((byte)ePart, vRecord.GetGearItem(ePart)?.a_vItemData?.a_strMeshPack, null);

        foreach (var vView in vChar.Owner.FindAll<Renderer>())
            vView.Materials = [.. vView.Materials.Select(_ => m_vStone)];

        vChar.Owner.Get<Animator>().OrNull()?.Speed = 0;
        vChar.ResetSCALE(fScale);
        m_vPlate.LocalPosition = Vector3.UnitY * (vChar.a_fHeight + fDockingPOS);
        m_vPlate.Rotation = Quaternion.Identity;
        m_vPlate.SetActive(true);
        m_vName.Text = a_strName;
        m_vGuildSymbol[1].Owner.SetActive(a_iGuildSymbol >= 0);
        GuildUiHelper.DrawSymbol(a_iGuildSymbol, m_vGuildSymbol);
        a_bSculptureColliderEnable = true;
    }

    /// <summary>A hit offers the champion's blessing.</summary>
    public bool HitTest(Ray vRay) =>
        m_vSculptureCapsuleCollider.Enabled
        && m_vSculptureCapsuleCollider.Raycast(vRay, float.PositiveInfinity, out _)
        && CurrentScreen?.OnOpenSculptureExplanCTRL(CreateEventDelegate(this, nameof(TryCallAPI))) == true;

    public void TryCallAPI() =>
        Start(Account.DoAPI_SAVE_BUFFS((int)KQ_BuffID.GodOfFight, CreateEventDelegate(this, nameof(TellBlessed))));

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

    private IEnumerator DoRefresh(KQ_SquareUI vTown)
    {
        m_bRefreshFlag = true;
        yield return Start(vTown.LoadChampion(null));
    }

    private void TellBlessed()
    {
        if (Account.GetCharacterDB()?.a_vBuffCMD.GetBuff((int)KQ_BuffID.GodOfFight) == null)
            return;

        Sounds.Play("ui_reward");
        GuildUiHelper.Toast("text_key_statue_blessed");
    }

    private void RemoveFigure()
    {
        m_vChampionCtrl.OrNull()?.Owner.Destroy();
        m_vPlate.SetActive(false);
        (m_lStandingCharNo, a_bSculptureColliderEnable) = (0, false);
    }

    private sealed class LastSeen
    {
        public JsonNode? m_vHeader,
            m_vDetails;
    }
}
