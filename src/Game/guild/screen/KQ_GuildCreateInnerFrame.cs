using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

/// <summary>
/// Tab in which a player creates a guild: they choose its symbol, its name, and the conditions for new members. The
/// choices stay until the player leaves the guild screen.
/// </summary>
public class KQ_GuildCreateInnerFrame : KQ_GuildViewInnerFrameBase
{
    [AssetName(typeof(SceneObject))]
    public const string m_strCustomItem = "Prefabs/UI/Guild/ui_guild_symbol_item";

    // Methods that run when the player clicks a cell. The index is a KQ_GuildSymbolPartType.
    private static readonly string[] m_strSelectMethods =
    [
        nameof(OnSymbolMarkSelect),
        nameof(OnSymbolMarkColorSelect),
        nameof(OnSymbolFrameSelect),
        nameof(OnSymbolFrameColorSelect),
    ];

    /// <summary>Tabs for the parts of the symbol. The index is a <see cref="KQ_GuildSymbolPartType"/>.</summary>
    [Needed]
    public Button[] m_vCustomTabs = [];

    /// <summary>Preview of the symbol. [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    [Needed]
    public ListView m_vCells = null!;

    [Needed]
    public TextField m_vInputGuildName = null!;

    [Needed]
    public Label m_vNameLength = null!,
        m_vNamePreview = null!,
        m_vPriceNotice = null!;

    [Needed]
    public GuildConditions m_vConditions = null!;

    [Needed]
    public PriceButton m_vCreateButton = null!;

    // Chosen table rows. The index is a KQ_GuildSymbolPartType.
    private readonly byte[] m_btSymbolCustom = new byte[(int)KQ_GuildSymbolPartType.Count];
    private KQ_GuildSymbolPartType m_eCurrShowTab;

    /// <summary>
    /// The chosen parts as a symbol ID, which has one byte for each part. The mark is the lowest byte.
    /// </summary>
    private int Symbol => System.Buffers.Binary.BinaryPrimitives.ReadInt32LittleEndian(m_btSymbolCustom);

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD != null)
            return;

        OnChangeCustomTab(m_vCustomTabs[(int)m_eCurrShowTab]);
        ResetinnerLables();
        if (m_vInputGuildName.Text == "")
            SuggestName();
    }

    /// <summary>Shows the price, the stage that the player must have cleared, and the chosen conditions.</summary>
    public void ResetinnerLables()
    {
        m_vInputGuildName.MaxLength = Basic(GuildNameMaxlen);
        UpdateGuildNameLength(m_vInputGuildName);

        // Without such a stage, the price on the button is enough.
        var strStage = StageNameOf(TryCreateRequireStage);
        m_vPriceNotice.Owner.SetActive(strStage != "");
        ResetFormatKEY(m_vPriceNotice, "text_key_ui_create_guild_price_notice", Basic(CreatePrice), strStage);

        m_vConditions.ResetLabels();
        m_vCreateButton.Show(Basic(CreatePrice), bUsable: Account.a_lGold >= Basic(CreatePrice));
    }

    public void UpdateGuildNameLength(TextField vInput)
    {
        ResetFormatKEY(m_vNameLength, "text_key_ui_format_val_per_val", vInput.Text.Length, Basic(GuildNameMaxlen));
        ResetFormatKEY(m_vNamePreview, PlainFormatKey, vInput.Text);
    }

    /// <summary>
    /// Clears the name. Only the service can tell whether a name is taken, and it does so when the guild is created.
    /// </summary>
    public void OnGuildNameDuplicationCheck(TextField? vInput) => vInput.OrNull()?.Text = "";

    /// <summary>Selects which part of the symbol the player chooses.</summary>
    public void OnChangeCustomTab(Button vTab)
    {
        m_eCurrShowTab = (KQ_GuildSymbolPartType)Array.IndexOf(m_vCustomTabs, vTab);
        foreach (var vCustomTab in m_vCustomTabs)
            vCustomTab.Chosen = vCustomTab == vTab;

        EntryCustom();
        ShowSymbol(Symbol, m_vSymbol);
    }

    /// <summary>
    /// Lists the choices for the part of the symbol whose tab is selected: marks, frames or colours.
    /// </summary>
    public void EntryCustom() =>
        m_vCells.Show<KQ_GuildSymbolItemCtrl>(m_dicSymbolDATA[m_eCurrShowTab].Count, ShowChoice);

    private void ShowChoice(KQ_GuildSymbolItemCtrl vCell, int iChoice)
    {
        var ePart = m_eCurrShowTab;
        var btSelected = m_btSymbolCustom[(int)ePart];
        var onSelect = CreateEventDelegate(this, m_strSelectMethods[(int)ePart], (byte)iChoice);
        vCell.ResetITEM(m_dicSymbolDATA[ePart][iChoice], bSelected: iChoice == btSelected, onSelect);
    }

    public void OnSymbolMarkSelect(byte btRow) => Select(KQ_GuildSymbolPartType.Mark, btRow);

    public void OnSymbolMarkColorSelect(byte btRow) => Select(KQ_GuildSymbolPartType.Mark_color, btRow);

    public void OnSymbolFrameSelect(byte btRow) => Select(KQ_GuildSymbolPartType.Frame, btRow);

    public void OnSymbolFrameColorSelect(byte btRow) => Select(KQ_GuildSymbolPartType.Frame_color, btRow);

    /// <summary>
    /// Runs when the player has confirmed the name. With a gamepad, confirming a suggested name brings another
    /// suggestion. Otherwise, the focus moves on to the button that creates the guild.
    /// </summary>
    public void OnGuildNameEntered()
    {
        if (SuggestName())
            return;

        m_vInputGuildName.Blur();
        FocusOrder.MoveFocusTo(m_vCreateButton.m_vButton.Owner);
    }

    /// <summary>Creates the guild, if its name is valid and the player has cleared the required stage.</summary>
    public void OnTryGuildCreate(TextField vInput)
    {
        var strName = vInput.Text.Trim();
        if (strName == "" || strName.Length > Basic(GuildNameMaxlen))
        {
            ShowMessage("text_key_guild_name_over_len");
            return;
        }

        var strStage = StageNameOf(TryCreateRequireStage);
        var bNeedsStage = strStage != "";
        if (bNeedsStage && !HasCleared(TryCreateRequireStage))
        {
            ShowMessage("text_key_ui_guild_create_require", strStage);
            return;
        }

        var (iRegion, btType, btLevel) = m_vConditions.Chosen;
        StartRequest(
            Account.DoAPI_CREATE_GUILD(
                Basic(CreatePrice),
                strName,
                KQ_GuildType.normal,
                Symbol,
                iRegion,
                btType,
                btLevel
            )
        );
    }

    /// <summary>
    /// Writes a random name into the field for players with a gamepad, because typing is hard for them. Returns false
    /// and changes nothing if the player uses no gamepad or has written a name.
    /// </summary>
    private bool SuggestName()
    {
        const int iSuggestionCount = 8;

        var bHasWrittenName = m_vInputGuildName.Text != "" && !m_vInputGuildName.IsSuggested;
        if (!Input.IsUsingGamepad || bHasWrittenName)
            return false;

        // A number after the name makes it unlikely that the name is taken.
        var strName = Localization.Get($"text_key_guild_suggested_{KQ_Util.Random(iSuggestionCount)}");
        m_vInputGuildName.Suggest($"{strName} {KQ_Util.Random(10, 100)}");
        return true;
    }

    private void Select(KQ_GuildSymbolPartType ePart, byte btRow)
    {
        m_btSymbolCustom[(int)ePart] = btRow;
        m_vCells.Refresh();
        ShowSymbol(Symbol, m_vSymbol);
    }
}
