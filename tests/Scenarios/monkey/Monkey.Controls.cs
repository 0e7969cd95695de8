namespace Orvane.Scenarios;

public sealed partial class Monkey
{
    /// <summary>Returns all controls that can be tapped now, from back to front.</summary>
    private List<Control> Controls()
    {
        Player.Client.MakeCurrent();
        List<Control> controls = [.. PeopleInTown()];
        foreach (
            var (area, point) in Ui
                .Current.Canvas.Uncovered()
                .Where(touchable => Ui.Current.Reaches(touchable.Area.Owner))
        )
        {
            bool reactsToTaps = area.Owner.Components.ToArray().Any(component => component is ITouchListener);
            if (!reactsToTaps)
                continue;

            // The name is the end of the path in the layout, from the outer object to the control.
            var path = new Stack<string>();
            for (var ancestor = area.Owner; ancestor.Parent != null; ancestor = ancestor.Parent)
                path.Push(ancestor.Name);
            controls.Add(new Control(area.Owner, string.Join('/', path.TakeLast(5)), point));
        }

        return controls;
    }

    /// <summary>Returns the characters that can be clicked in town, including the statue.</summary>
    private IEnumerable<Control> PeopleInTown()
    {
        if (!IsInTown || Screen is not KQ_SquareUI { m_vUserRaycastCtrl: { } clickArea } town)
            return [];

        var people = town
            .a_vDicCHARs.Where(person => person.Value != town.a_vMainChar)
            .Select(person => (Figure: person.Value, Kind: run.IsMonkey(person.Key) ? "companion" : "walker"));
        if (town.a_vChampionCTRL.OrNull()?.Owner.Find<KQ_CharacterCtrl>().OrNull() is { } statue)
            people = people.Append((statue, "statue"));

        // Leave out people who are hidden behind a button.
        return people
            .Select(person => new Control(
                person.Figure.Owner,
                $"town/{person.Kind}",
                Player.ScreenPositionOf(person.Figure)
            ))
            .Where(control => Ui.Current.Canvas.AreaAt(control.Point)?.Owner == clickArea.Owner);
    }

    /// <summary>Records the current stage, its result and all open popups in the statistics.</summary>
    private void RecordWhatIsShown()
    {
        Player.Client.MakeCurrent();
        if (Screen is KQ_PlayUI { a_bGameStarted: true } stage)
            run.Reach.Note(stage.a_vResultUI.Exists() ? Reach.Results : Reach.Stages, $"{stage.a_eStageType}");
        foreach (var placed in Ui.Current.Canvas.Widgets)
        {
            for (var ancestor = placed.Widget.Owner; ancestor != null; ancestor = ancestor.Parent)
            {
                if (ancestor.Name.Contains("popup", StringComparison.Ordinal) && ancestor.Name.Contains('_'))
                    run.Reach.Note(Reach.Popups, ancestor.Name);
            }
        }
    }

    /// <summary>Something that the player can tap.</summary>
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
        public bool QuitsGame =>
            Says("text_key_ui_quit")
            && !Owner.Parent!.Children.Any(sibling => (this with { Owner = sibling }).Says("text_key_ui_cancel"));

        /// <summary>True if the control closes a popup or a screen.</summary>
        public bool LeadsOut =>
            Shortcut == Key.Escape
            || Owner.Name is "back" or "close" or "veil" or "cancel" or "portrait"
            || Owner.Name.EndsWith("Close", StringComparison.Ordinal);

        /// <summary>
        /// The weight for the random choice. Controls that open something weigh more than exits and than controls that
        /// every screen has.
        /// </summary>
        public double Weight
        {
            get
            {
                bool deletesAccount =
                    Owner.Get<Button>()?.Clicked.Exists(call => call.OperationName == nameof(KQ_SettingCtrl.LeaveGame))
                    == true;
                if (deletesAccount)
                    return 0;
                if (QuitsGame)
                    return 0.02;
                if (LeadsOut)
                    return 0.1;

                bool isInTopMenu = Owner.FindAbove<KQ_TopMenuCtrl>() != null;
                if (isInTopMenu)
                    return 0.04;

                bool isScrollbar = Owner.Name == "thumb";
                if (isScrollbar || Name.Contains("chat", StringComparison.Ordinal))
                    return 0.3;

                bool isMainButton = Owner.Get<Button>()?.Style is "primary" || Shortcut == Key.Enter;
                return isMainButton ? 5 : 1;
            }
        }

        /// <summary>True if the caption is the text with this key.</summary>
        public bool Says(string key) => Caption == Localization.Get(key);

        public override string ToString()
        {
            if (Owner.FindAbove<KQ_MessageBoxCtrl>() is { } box)
                return $"\"{Caption}\" under \"{box.m_vMessageLabel?.PlainText.ReplaceLineEndings(" ")}\"";
            return Caption == "" ? Name : $"{Name} \"{Caption}\"";
        }
    }
}
