namespace Orvane.Service;

/// <summary>
/// The web calls before the sign-in. They tell a game whether the service is open, whether the game's version is
/// accepted, and which files it has to download.
/// </summary>
internal static class StartupCalls
{
    private const int VersionRefused = -1;

    [Answers(KQ_API.kq_service_status, BeforeSignIn = true)]
    public static Reply Status(WebCall call) =>
        Reply.CreateWithResult(
            (int)call.Service.FaultInjection.Status,
            new ReplyRow { ["URL"] = call.Service.Address }
        );

    [Answers(KQ_API.kq_check_app_version, BeforeSignIn = true)]
    public static Reply CheckVersion(WebCall call)
    {
        Refusal.ThrowUnless(IsVersionAccepted(call), VersionRefused);
        return Reply.CreateWithResult((int)call.Service.FaultInjection.Status);
    }

    /// <summary>
    /// Lists the content files that the client has to download, because they have changed since its version.
    /// </summary>
    [Answers(KQ_API.kq_get_patch_list, BeforeSignIn = true)]
    public static Reply PatchList(WebCall call)
    {
        Refusal.ThrowUnless(IsVersionAccepted(call), VersionRefused);
        var (newestVersion, files) = call.Service.Patches.NewerThan(call.Int("iVersion"));
        var head = new ReplyRow
        {
            ["ibundleVersion"] = newestVersion,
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

    private static bool IsVersionAccepted(WebCall call)
    {
        if (call.Service.FaultInjection.RefusesVersion)
            return false;

        int mainVersion = call.Int("iMainVersion");
        int subVersion = call.Int("iSubVersion");
        return mainVersion == KQ_ResMGR.a_iMainVersion && subVersion == KQ_ResMGR.a_iSubVersion;
    }
}
