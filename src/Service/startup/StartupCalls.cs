namespace Orvane.Service;

/// <summary>
/// The calls before sign-in: is the service open, may this version play, and what has to be downloaded.
/// </summary>
internal static class StartupCalls
{
    private const int MainVersion = 1;
    private const int SubVersion = 104;
    private const int VersionRefused = -1;

    [Answers(KQ_API.kq_service_status, BeforeSignIn = true)]
    public static Reply Status(WebCall call) =>
        Reply.CreateWithResult(
            (int)call.Service.FaultInjection.Status,
            new ReplyRow { ["URL"] = call.Service.Address }
        );

    [Answers(KQ_API.kq_check_app_version, BeforeSignIn = true)]
    public static Reply CheckVersion(WebCall call) =>
        AcceptsVersion(call)
            ? Reply.CreateWithResult((int)call.Service.FaultInjection.Status)
            : throw new Refusal(VersionRefused);

    [Answers(KQ_API.kq_get_patch_list, BeforeSignIn = true)]
    public static Reply PatchList(WebCall call)
    {
        Refusal.ThrowUnless(AcceptsVersion(call), VersionRefused);
        var (newest, files) = call.Service.Patches.NewerThan(call.Int("iVersion"));
        var head = new ReplyRow
        {
            ["ibundleVersion"] = newest,
            ["URL"] = $"http://{LocalService.Host}:{call.Service.WebPort}{WebServer.PatchPath}",
            ["PathTail"] = "",
        };
        return new Reply(head).AddTable(
            files.Select(file => new ReplyRow
            {
                ["strRemotePath"] = file.Path,
                ["strLocalPath"] = file.Path,
                ["iVersion"] = file.Version,
            })
        );
    }

    private static bool AcceptsVersion(WebCall call) =>
        !call.Service.FaultInjection.RefusesVersion
        && (call.Int("iMainVersion"), call.Int("iSubVersion")) == (MainVersion, SubVersion);
}
