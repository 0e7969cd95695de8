namespace Orvane.Game;

/// <summary>
/// The list of languages. Selecting one changes the language at once. It is saved when the list closes.
/// </summary>
public class KQ_SettingLanguageCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string kLanguageItem = "Prefabs/UI/Common/ui_item_language";

    /// <summary>The parent of the rows, one for each language.</summary>
    [Needed]
    public ChildLayout m_vLanguageTable = null!;

    /// <summary>The button that closes the list. Null if the list is a part of the settings.</summary>
    public SceneObject? m_vDoneButton;

    private List<string> m_vEntryLanguages = [];

    /// <summary>The languages that this edition of the game offers.</summary>
    public static KQ_LanguageData? AvailableLanguages =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_LanguageData>(KQ_ChartType.Language, KQ_ResMGR.a_iLanguageIndex);

    /// <summary>Creates the list of languages, and moves the keyboard focus to the current one.</summary>
    public IEnumerator ResetLanguageList()
    {
        foreach (var strName in m_vEntryLanguages)
        {
            var vItem = CurrentScreen?.AddItem<KQ_LanguageItemCtrl>(kLanguageItem, m_vLanguageTable.Owner);
            vItem.OrNull()?.ResetCTRL(strName, CreateEventDelegate(this, nameof(OnSelectLanguage), vItem));
        }

        m_vLanguageTable.RepositionLater();
        yield return Wait.EndOfFrame;

        // Otherwise the close button would have the focus.
        var vCurrentItem = m_vLanguageTable.Owner.FindAll<KQ_LanguageItemCtrl>().FirstOrDefault(v => v.IsCurrent);
        if (vCurrentItem != null)
            FocusOrder.MoveFocusTo(vCurrentItem.Owner);
    }

    /// <summary>
    /// Changes the language. If the player presses the current language again, the keyboard focus moves on to the
    /// button that closes the list.
    /// </summary>
    public void OnSelectLanguage(KQ_LanguageItemCtrl vChosen)
    {
        if (vChosen.IsCurrent)
        {
            if (m_vDoneButton.Exists())
                FocusOrder.MoveFocusTo(m_vDoneButton);
            return;
        }

        Localization.Language = vChosen.a_strItemName;
        foreach (var vItem in m_vLanguageTable.Owner.FindAll<KQ_LanguageItemCtrl>())
            vItem.Mark(vItem == vChosen);
    }

    public void OnCloseUI() => CurrentScreen?.CloseLanguageSet();

    protected override void OnCreate()
    {
        base.OnCreate();
        if (AvailableLanguages?.GetLanguageList() is { Count: > 0 } vNames)
        {
            m_vEntryLanguages = vNames;
            Start(ResetLanguageList());
        }
    }

    protected override void OnAppQuit()
    {
        base.OnAppQuit();
        Save();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (!Client.Current.HasQuit)
            Save();

        if (CurrentScreen is { } vScreen && vScreen.a_vSettingLanguageCTRL == this)
            vScreen.a_vSettingLanguageCTRL = null;
    }

    private static void Save() => KQ_ResMGR.a_inst.SaveLocalConfigSoon(KQ_ResMGR.a_iBundleVersion);
}
