namespace Orvane.Scenarios;

public sealed partial class Monkey
{
    /// <summary>Returns all controls that can be tapped now, from back to front.</summary>
    private List<Control> Controls()
    {
        Player.Client.MakeCurrent();
        List<Control> controls = [.. People()];
        foreach (
            var (area, point) in Ui
                .Current.Canvas.Uncovered()
                .Where(touchable => Ui.Current.Reaches(touchable.Area.Owner))
        )
        {
            var names = new Stack<string>();
            for (var above = area.Owner; above.Parent != null; above = above.Parent)
                names.Push(above.Name);
            if (area.Owner.Components.ToArray().Any(component => component is ITouchListener))
                controls.Add(new Control(area.Owner, string.Join('/', names.TakeLast(5)), point));
        }

        return controls;
    }

    /// <summary>Returns the characters that can be clicked in town, including the statue.</summary>
    private IEnumerable<Control> People()
    {
        if (!IsInTown || Screen is not KQ_SquareUI { m_vUserRaycastCtrl: { } sheet } town)
            return [];
        var people = town
            .a_vDicCHARs.Where(one => one.Value != town.a_vMainChar)
            .Select(one => (Figure: one.Value, Kind: run.IsMonkey(one.Key) ? "companion" : "walker"));
        if (town.a_vChampionCTRL.OrNull()?.Owner.Find<KQ_CharacterCtrl>().OrNull() is { } statue)
            people = people.Append((statue, "statue"));
        return people
            .Select(one => new Control(one.Figure.Owner, $"town/{one.Kind}", Player.PointAt(one.Figure)))
            .Where(one => Ui.Current.Canvas.AreaAt(one.Point)?.Owner == sheet.Owner);
    }

    private void NoteWhatShows()
    {
        Player.Client.MakeCurrent();
        if (Screen is KQ_PlayUI { a_bGameStarted: true } stage)
            run.Reach.Note(stage.a_vResultUI.Exists() ? Reach.Results : Reach.Stages, $"{stage.a_eStageType}");
        foreach (var placed in Ui.Current.Canvas.Widgets)
        {
            for (var above = placed.Widget.Owner; above != null; above = above.Parent)
            {
                if (above.Name.Contains("popup", StringComparison.Ordinal) && above.Name.Contains('_'))
                    run.Reach.Note(Reach.Popups, above.Name);
            }
        }
    }

    /// <param name="Name">The name of the control, which is the same for all rows of a list.</param>
    private sealed record Control(SceneObject Owner, string Name, Vector2 Point)
    {
        /// <summary>
        /// The last two parts of the name. A price button needs both: its own name and the name of the button inside
        /// it.
        /// </summary>
        public IEnumerable<string> LastNames => Name.Split('/').TakeLast(2);

        public string Caption => Owner.Get<Button>()?.Caption.OrNull()?.PlainText ?? "";

        public Key Shortcut => Owner.Get<Button>()?.Shortcut ?? Key.None;

        /// <summary>
        /// True if the button quits the game. The question whether to give up a stage uses the same caption, but also
        /// has a Cancel button.
        /// </summary>
        public bool Quits =>
            Says("text_key_ui_quit")
            && !Owner.Parent!.Children.Any(beside => (this with { Owner = beside }).Says("text_key_ui_cancel"));

        public bool LeadsOut =>
            Shortcut == Key.Escape
            || Owner.Name is "back" or "close" or "veil" or "cancel" or "portrait"
            || Owner.Name.EndsWith("Close", StringComparison.Ordinal);

        /// <summary>
        /// The weight for the random choice. Controls that open something weigh more than exits and than controls that
        /// every screen has.
        /// </summary>
        public double Appeal =>
            Owner.Get<Button>()?.Clicked.Exists(call => call.OperationName == nameof(KQ_SettingCtrl.LeaveGame)) == true
                ? 0
            : Quits ? 0.02
            : LeadsOut ? 0.1
            : Owner.FindAbove<KQ_TopMenuCtrl>() != null ? 0.04
            : Name.Contains("chat", StringComparison.Ordinal) ? 0.3
            : Owner.Name == "thumb" ? 0.3
            : Owner.Get<Button>()?.Style is "primary" || Shortcut == Key.Enter ? 5
            : 1;

        public bool Says(string key) => Caption == Localization.Get(key);

        public override string ToString() =>
            Owner.FindAbove<KQ_MessageBoxCtrl>() is { } box
                ? $"\"{Caption}\" under \"{box.m_vMessageLabel?.PlainText.ReplaceLineEndings(" ")}\""
            : Caption == "" ? Name
            : $"{Name} \"{Caption}\"";
    }
}
