namespace Orvane.Game;

/// <summary>
/// The signed-in account: who it is, what it owns, and the steps through which it talks to the web service.
/// </summary>
public partial class KQ_AccountCtrl : KQ_Component
{
    public const byte m_btSlotCount = 3;
    public const byte m_btPlatformID = 2;

    public const string m_strIconSizeKEY = "Icon Size";
    public const string m_strResourceTypeKEY = "Type";
    public const string m_strResourceCountKEY = "Count";
    public const string m_strResourceTimeKEY = "MaxTime";
    public const string m_strStageIDKEY = "Stage ID";
    public const string m_strSkillIDKEY = "Skill ID";
    public const string m_strGearSetKEY = "Gear SET";
    public const string m_strItemIDKEY = "Item ID";
    public const string m_strMissionIDKEY = "Mission ID";
    public const string m_strReleaseGUIDKEY = "Release GUID";
    public const string m_strItemOptionCount = "OptionCOUNT";
    public const string m_strItemOptionID = "OptionID";
    public const string m_strVerFILE = "File Version";
    public const string m_strVerAPI = "API Version";
    public const string m_strTableTypeKEY = "Table Type";
    public const string m_strValuesKEY = "Values";
    public const string m_strDeviceIDKEY = "Device ID";
    public const string m_strGameDBKEY = "Game DB";
    public const string m_strClassKEY = "Class ID";
    public const string m_strExpKEY = "lEXP";
    public const string m_strIsEquipSkill = "IsEquip";
    public const string m_strSlotIndex = "Slot Index";

    /// <summary>Handlers and the buttons of their boxes write here what the running routine does next.</summary>
    public STEP m_eSTEP = STEP.Count;

    /// <summary>The running request failed or was refused; its completion does not run.</summary>
    public bool m_bAPIResultFail;

    /// <summary>The gate: an update, a load or a save holds the account.</summary>
    public bool m_bAPIProcess;

    public bool m_bAPI_STAGE_RESULT_MISSION;
    public bool m_bAPI_PVE_STAGE_RESULT;
    public bool m_bAPI_STAGE_RESULT;
    public long m_lVerFILE;
    public long m_lVerAPI;

    private KQ_AccountType m_eAccountType;
    private string m_strAccountID = "";
    private string m_strNickName = "";
    private long m_lSerialNO;
    private bool m_bVIP;
    private KQ_InventoryIconType m_eInventoryIconType;
    private bool m_bMissionArchive;
    private int m_iUsedBoostGold;
    private int m_iUsedBoostEXP;
    private int m_iUsedBoostItem;
    private int m_iUsePotionCount;
    private int m_iLevelupMail;
    private bool m_bDBSync = true;
    private string m_strGameDB = "";

    public static byte a_btPlatformID => m_btPlatformID;

    public KQ_AccountType a_eAccountType
    {
        get => m_eAccountType;
        set => m_eAccountType = value;
    }

    /// <summary>It is all that a sign-in needs, so the log masks it.</summary>
    public string a_strAccountID
    {
        get => m_strAccountID;
        set => Log.Mask(m_strAccountID = value);
    }

    public string a_strNickName
    {
        get => m_strNickName;
        set => m_strNickName = value;
    }

    public long a_lSerialNO
    {
        get => m_lSerialNO;
        set => m_lSerialNO = value;
    }

    public bool a_bVIP
    {
        get => m_bVIP;
        set => m_bVIP = value;
    }

    public KQ_InventoryIconType a_eInventoryIconType
    {
        get => m_eInventoryIconType;
        set => m_eInventoryIconType = value;
    }

    /// <summary>A finished mission waits for its reward to be collected.</summary>
    public bool a_bMissionArchive
    {
        get => m_bMissionArchive;
        set => m_bMissionArchive = value;
    }

    public int a_iUsedBoostGold
    {
        get => m_iUsedBoostGold;
        set => m_iUsedBoostGold = value;
    }

    public int a_iUsedBoostEXP
    {
        get => m_iUsedBoostEXP;
        set => m_iUsedBoostEXP = value;
    }

    public int a_iUsedBoostItem
    {
        get => m_iUsedBoostItem;
        set => m_iUsedBoostItem = value;
    }

    public int a_iUsePotionCount
    {
        get => m_iUsePotionCount;
        set => m_iUsePotionCount = value;
    }

    /// <summary>The kind of level-up mail that has not been announced yet; 0 for none.</summary>
    public int a_iLevelupMail
    {
        get => m_iLevelupMail;
        set => m_iLevelupMail = value;
    }

    /// <summary>False once this copy of the account may differ from the service's.</summary>
    public bool a_bDBSync
    {
        get => m_bDBSync;
        set => m_bDBSync = value;
    }

    /// <summary>The shard of the game database, with at least two digits: the "TOKEN" of the web calls.</summary>
    public string a_strGameDB => m_strGameDB;

    protected override void OnCreate()
    {
        base.OnCreate();
        m_strAccountID = Device.Current.Id;
    }
}
