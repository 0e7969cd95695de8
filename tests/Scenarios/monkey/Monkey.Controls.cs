namespace Orvane.Scenarios;

public sealed partial class Monkey
{
    /// <summary>What can be touched now, back to front.</summary>
    private List<Control> Controls()
    {
        Player.Client.MakeCurrent();
        if (Screen is KQ_PlayUI { a_bGameStarted: true } stage)
            run.Reach.Note(stage.a_vResultUI.Exists() ? Reach.Results : Reach.Stages, $"{stage.a_eStageType}");

        List<Control> controls = [];
        foreach (var (area, middle) in Ui.Current.Canvas.Uncovered().Where(touchable => Ui.Current.Reaches(touchable.Area.Owner)))
        {
            var names = new Stack<string>();
            for (var above = area.Owner; above.Parent != null; above = above.Parent)
            {
                names.Push(above.Name);
                if (above.Name.Contains("popup", StringComparison.Ordinal) && above.Name.Contains('_'))
                    run.Reach.Note(Reach.Popups, above.Name);
            }

            if (area.Owner.Components.ToArray().Any(component => component is ITouchListener))
                controls.Add(new Control(area.Owner, string.Join('/', names.TakeLast(5)), middle));
        }

        return controls;
    }

    /// <param name="Name">The same for all rows of a list.</param>
    private sealed record Control(SceneObject Owner, string Name, Vector2 Middle)
    {
        public string Caption => Owner.Get<Button>()?.Caption.OrNone()?.PlainText ?? "";

        public Key Shortcut => Owner.Get<Button>()?.Shortcut ?? Key.None;

        /// <summary>The question whether to give up a stage uses the same word, beside Cancel.</summary>
        public bool Quits => Says("text_key_ui_quit") && !Owner.Parent!.Children.Any(
            beside => (this with { Owner = beside }).Says("text_key_ui_cancel"));

        public bool LeadsOut => Shortcut == Key.Escape || Owner.Name is "back" or "close" or "veil" or "cancel" or "portrait"
            || Owner.Name.EndsWith("Close", StringComparison.Ordinal);

        /// <summary>What leads deeper comes before what leads out, and before what every screen has.</summary>
        public double Appeal =>
            Owner.Get<Button>()?.Clicked.Exists(call => call.OperationName == nameof(KQ_SettingCtrl.LeaveGame)) == true ? 0
            : Quits ? 0.02
            : LeadsOut ? 0.1
            : Owner.FindAbove<KQ_TopMenuCtrl>() != null ? 0.04
            : Name.Contains("chat", StringComparison.Ordinal) ? 0.3
            : Owner.Name == "thumb" ? 0.3
            : Owner.Get<Button>()?.Style is "primary" || Shortcut == Key.Enter ? 5
            : 1;

        public bool Says(string key) => Caption == Localization.Get(key);

        public override string ToString() => Owner.FindAbove<KQ_MessageBoxCtrl>() is { } box
            ? $"\"{Caption}\" under \"{box.m_vMessageLabel?.PlainText.ReplaceLineEndings(" ")}\""
            : Caption == "" ? Name : $"{Name} \"{Caption}\"";
    }
}
