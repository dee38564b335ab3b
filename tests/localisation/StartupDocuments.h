#pragma once

// What the host and the user interface see of the panel's texts while it starts.
namespace test {

// The first request to the localisation service, of an applet in "/applets/Apps".
inline constexpr char kBatchedRequest[] = R"xml(<?xml version="1.0" encoding="UTF-8"?>
<localize>
  <appletID>AppdAvuve_DE</appletID>
  <appletVersion>1.0</appletVersion>
  <path>/applets/resource/Dictionary</path>
  <localizeData>
    <data>$$$/VORQ/AppsPanel/Apps=Apps</data>
    <data>$$$/VORQ/AppsPanel/YourApps=YOUR APPS</data>
    <data>$$$/VORQ/AppsPanel/InstalledApps=INSTALLED APPS</data>
    <data>$$$/VORQ/AppsPanel/NoAppInstaledTitle=You have not installed any applications yet</data>
    <data>$$$/VORQ/AppsPanel/BrowseAllApps=Browse all Velto apps below</data>
    <data>$$$/VORQ/AppsPanel/FindNewApps=FIND ADDITIONAL APPS</data>
    <data>$$$/VORQ/AppsPanel/NewVersionApps=NEW VERSIONS OF INSTALLED APPS</data>
    <data>$$$/VORQ/AppsPanel/install=Install</data>
    <data>$$$/VORQ/AppsPanel/Cancel=Cancel</data>
    <data>$$$/VORQ/AppsPanel/Continue=Continue</data>
    <data>$$$/VORQ/AppsPanel/Download=Download</data>
    <data>$$$/VORQ/AppsPanel/UpToDate=Up to date</data>
    <data>$$$/VORQ/AppsPanel/Update=Update</data>
    <data>$$$/VORQ/AppsPanel/FILTERAPPSBY=FILTER APPS BY</data>
    <data>$$$/VORQ/AppsPanel/UpdateAll=Update All</data>
    <data>$$$/VORQ/AppsPanel/InstallAll=Install All</data>
    <data>$$$/VORQ/AppsPanel/Waiting=Waiting...</data>
    <data>$$$/VORQ/AppsPanel/Cancelling=Cancelling...</data>
    <data>$$$/VORQ/AppsPanel/Finishing=Finishing...</data>
    <data>$$$/VORQ/AppsPanel/Extracting=Extracting...</data>
    <data>$$$/VORQ/AppsPanel/MoreInformation=More Information</data>
    <data>$$$/VORQ/AppsPanel/Learning&amp;Tutorials=Learning &amp; Tutorials</data>
    <data>$$$/VORQ/AppsPanel/ViewTutorials=View tutorials</data>
    <data>$$$/VORQ/AppsPanel/WhatsNew=What's New?</data>
    <data>$$$/VORQ/AppsPanel/BugFixes=Bug fixes</data>
    <data>$$$/VORQ/AppsPanel/Close=Close</data>
    <data>$$$/VORQ/AppsPanel/Default=Default</data>
    <data>$$$/VORQ/AppsPanel/WaitingForResponse=Fetching product information...</data>
    <data>$$$/VORQ/AppsPanel/Version=Version - {0}</data>
    <data>$$$/VORQ/AppsPanel/StatusBarInstalling=Installing {0} </data>
    <data>$$$/VORQ/AppsPanel/StatusBarUpdating=Updating {0} </data>
    <data>$$$/VORQ/AppsPanel/StatusBarExtracting=Extracting {0}... </data>
    <data>$$$/VORQ/AppsPanel/LoadApplication=Reload Applications</data>
    <data>$$$/VORQ/AppsPanel/Hyphen=-</data>
    <data>$$$/VORQ/AppsPanel/applanguageMac=App Language</data>
    <data>$$$/VORQ/AppsPanel/applanguageWin=App Language</data>
    <data>$$$/VORQ/AppsPanel/installLocationMac=Install Location</data>
    <data>$$$/VORQ/AppsPanel/installLocationWin=Install Location</data>
    <data>$$$/VORQ/AppsPanel/Choose=Choose...</data>
    <data>$$$/VORQ/AppsPanel/Change=Change...</data>
    <data>$$$/VORQ/AppsPanel/Settings=Settings</data>
    <data>$$$/VORQ/AppsPanel/NotifyWhen=Notify when</data>
    <data>$$$/VORQ/AppsPanel/ShowHideNotifications=Notifications</data>
    <data>$$$/VORQ/AppsPanel/TimelineEvents=Show in Home Feed</data>
    <data>$$$/VORQ/AppsPanel/OnTimeline=On timeline</data>
    <data>$$$/VORQ/AppsPanel/OSNotificationsMac=Show OS Notifications</data>
    <data>$$$/VORQ/AppsPanel/OSNotificationsWin=Show OS Notifications</data>
    <data>$$$/VORQ/AppsPanel/KeepLatestVersionsWin=Only keep the latest versions of apps</data>
    <data>$$$/VORQ/AppsPanel/KeepLatestVersionsDescriptionWin=When updating to the QZ (2014) version of an app, all previous versions on your machine will be uninstalled. Uncheck this if you would like to keep all versions installed.</data>
    <data>$$$/VORQ/AppsPanel/KeepLatestVersionsMac=Only keep the latest versions of apps</data>
    <data>$$$/VORQ/AppsPanel/KeepLatestVersionsDescriptionMac=When updating to the QZ (2014) version of an app, all previous versions on your machine will be uninstalled. Uncheck this if you would like to keep all versions installed.</data>
    <data>$$$/VORQ/AppsPanel/SelectAll=Select All</data>
    <data>$$$/VORQ/AppsPanel/UsingDefaultInstallLocation=Default location...</data>
    <data>$$$/VORQ/AppsPanel/AppHasBeenUpdated=Enable notifications for</data>
    <data>$$$/VORQ/AppsPanel/AppUpdateAvailableMac=App update available</data>
    <data>$$$/VORQ/AppsPanel/AppUpdateAvailableWin=App update is available</data>
    <data>$$$/VORQ/AppsPanel/AppInstalledMac=App installed</data>
    <data>$$$/VORQ/AppsPanel/AppInstalledWin=App is installed</data>
    <data>$$$/VORQ/AppsPanel/NewAppAvailable=New app available</data>
    <data>$$$/VORQ/AppsPanel/RestartRequired=(Restart Required)</data>
    <data>$$$/VORQ/AppsPanel/DownloadQZ=Download Lumora</data>
    <data>$$$/VORQ/AppsPanel/ProgressPercentage={0}%</data>
    <data>$$$/VORQ/AppsPanel/FilterAndVersion=Filters &amp; Versions</data>
    <data>$$$/VORQ/AppsPanel/AllApps=All Apps</data>
    <data>$$$/VORQ/AppsPanel/GraphicDesign=Graphic Design</data>
    <data>$$$/VORQ/AppsPanel/Publishing=Publishing</data>
    <data>$$$/VORQ/AppsPanel/AudioVideo=Audio/Video</data>
    <data>$$$/VORQ/AppsPanel/Gaming=Gaming</data>
    <data>$$$/VORQ/AppsPanel/Mobile=Mobile</data>
    <data>$$$/VORQ/AppsPanel/Photography=Photography</data>
    <data>$$$/VORQ/AppsPanel/Web=Web</data>
    <data>$$$/VORQ/AppsPanel/PreviousVersion=Previous Version</data>
    <data>$$$/VORQ/AppsPanel/ViewPreviousVersion=VIEW PREVIOUS VERSIONS</data>
    <data>$$$/VORQ/AppsPanel/ErrorQuitConfirmation=Are you sure you want to quit? All active downloads and installs will be cancelled.</data>
    <data>$$$/VORQ/AppsPanel/DontQuit=Don't Quit</data>
    <data>$$$/VORQ/AppsPanel/Quit=Quit</data>
    <data>$$$/VORQ/AppsPanel/ErrorProductInstall={0} Install</data>
    <data>$$$/VORQ/AppsPanel/CloseApplications=Please close the following applications to continue:</data>
    <data>$$$/VORQ/AppsPanel/Retry=Retry</data>
    <data>$$$/VORQ/AppsPanel/ErrorInstallationFailed=Installation failed</data>
    <data>$$$/VORQ/AppsPanel/ErrorUpdateFailed=Update Failed</data>
    <data>$$$/VORQ/AppsPanel/ErrorUpdateAfterInstall=Installation succeeded, but a patch failed</data>
    <data>$$$/VORQ/AppsPanel/LearnMore=Learn More</data>
    <data>$$$/VORQ/AppsPanel/ErrorInstalling=There was a problem installing {0}</data>
    <data>$$$/VORQ/AppsPanel/ErrorUpdating=There was a problem updating {0}</data>
    <data>$$$/VORQ/AppsPanel/ErrorMoreInfo=For more information see the specific error below.</data>
    <data>$$$/VORQ/AppsPanel/ErrorMoreInfoLink=Get help</data>
    <data>$$$/VORQ/AppsPanel/ErrorAdminPrivilege=Administrator privileges are required to install your product.</data>
    <data>$$$/VORQ/AppsPanel/RetryOrCancel=Please retry, or cancel to install later.</data>
    <data>$$$/VORQ/AppsPanel/Done=Done</data>
    <data>$$$/VORQ/AppsPanel/AvailableVersions=AVAILABLE VERSIONS</data>
    <data>$$$/VORQ/AppsPanel/ManageApplication</data>
    <data>$$$/VORQ/AppsPanel/Uninstall</data>
    <data>$$$/VORQ/AppsPanel/UninstallUnavailable</data>
    <data>$$$/VORQ/AppsPanel/Pipe=|</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/commonDownloadErrTitle=Download Error</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/patchModeSyncErrorTitle=There's a problem!</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/installFailed=Installation Failed</data>
    <data>$$$/VORQ/AppsPanel/UninstallErrors/uninstallFailed=Uninstallation Failed</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/fileWriteError=Unable to write to file/folder. You may exit now, try after disabling your anti-virus, or contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/genericInstallFailure=There was an error installing this update. Please try again later or contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/updaterNotRunning=Oops! The patch installer doesn't seem to be running. You may exit for now and try to update again later.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/updateNotApplicable=This update is not applicable for pre-release/beta versions of this product.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/conflictingProcessErrTitle={0} Update</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/appMovedErrTitle=Application could not be found. Restore in case it was trashed/moved to a different volume. Reinstall the application otherwise.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/adminPriviledgeUpdateErr=Administrator privileges are required to apply update to your product.</data>
    <data>$$$/VORQ/AppsPanel/UpdateErrors/ruvuAlreadyRunningErr=Please close all instances of Velto Application Manager to continue.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/retryingTitle=Retrying...</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/commonDownloadErr=Download error. Press Retry to try again or contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/genericHTTPError=Download error. Unable to reach Velto servers. Please check your internet connectivity, firewall settings, and then try again.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/fatalDownloadErr=Download error. Please contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/genericWriteErr=Error accessing hard drive. Press Retry to try again or contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/diskSpaceError=Insufficient disk space. Please clear space on {0} and try again.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/writeError=Error writing to temporary file location. If this problem persists contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/InvalidFile=The download appears corrupted. Please try again after a few minutes.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/networkUnavailable=Unable to reach Velto servers. Please check your internet connectivity, firewall settings, and then try again.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/networkUnavailableRetry=Server not responding. Please check your internet and firewall settings then press Retry to tryagain.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/maxPathErr=Download path too long. Please contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/pathUnavailable=Download path unavailable. Please try again. If this problem persists contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/DownloadErrors/pathUnavailableFatal=Download path unavailable. Please quit and try again later. If this problem persists contact customersupport.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/maxPathErr=Installation path is too long. Please modify.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/rootPathErr=Cannot install to root path.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/flashPathErr=Unable to install to a removable drive.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/networkPathErr=Unable to install to a network drive.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/caseSensitivePathErr=Unable to install on case sensitive drive.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/lockedPath=Installation to a locked location is not supported.</data>
    <data>$$$/VORQ/AppsPanel/PreferenceErrors/GenericErr=Unable to install at this location.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/InitializeFailed=Unable to install product. Press Retry to download again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/conflictErr=A conflicting or prerelease version of {0} exists on this computer. Please quit and uninstall the prior version before continuing.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/betaVersionErr=A beta version of this product exists on the computer. Please quit and uninstall that version before continuing.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/msiRunningErr=Another installer is already running. Please wait for it to finish and try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/ruvRunningErr=Another installer is already running. Please wait for it to finish and try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/adminPriviledgeErr=Administrator privileges are required to install. Please install later.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/applicationList=- {0}</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/LockedPathErr={0} locked. Select another install location in your preferences or unlock the folder. Then try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/accessPermissionErr={0} does not have write access. Select another install location in your preferences or provide write access to the folder. Then try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/installPathErr=Install path error. Select another install location in your preferences and try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/systemReqErr=System requirements not met. See the minimum system requirements for more details.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/diskSpaceErr=Insufficient disk space. Select another install location in your preferences or clear disk space and try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr=Please close the following applications to continue:{0}</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErrTitle={0} Install</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/SyncFailureError=Installation encountered an error. Please restart your system and try again.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/criticalInstallErr=Errors encountered during installation.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/moreDetails=More details.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/recommendedInstallErr=Installation completed though some recommended components failed to install correctly.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/mediadbSyncErr=Installation completed though some components failed to install correctly.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/ruvCorruptErr=Velto Lumora is corrupted and must be reinstalled.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/dxvReinstallErr=The Lumora installation is no longer functioning, please uninstall and download again from https://products.velto.invalid/products/lumora</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/downloadNow=Download now.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/doneWithError=Installation completed though some optional components failed to install correctly.</data>
    <data>$$$/VORQ/AppsPanel/InstallErrors/relaunchRUV=There was a problem. Please quit Velto Lumora and try again. That should fix the issue.</data>
    <data>$$$/VORQ/AppsPanel/ExtractionErrors/badPathErr=Unable to extract the downloaded files. Press Retry to download again.</data>
    <data>$$$/VORQ/AppsPanel/ExtractionErrors/diskSpaceErr=Insufficient disk space to extract files. Please clear space on {0} and try again.</data>
    <data>$$$/VORQ/AppsPanel/ExtractionErrors/writePermissionErr={0} is missing or protected. Please create the path, ensure you have write access and try again.</data>
    <data>$$$/VORQ/AppsPanel/ExtractionErrors/maxPathErr=Unable to extract to temp directory. Please contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/ExtractionErrors/genericExtractionErr=Unable to extract files. Press Retry to download again or contact customer support.</data>
    <data>$$$/VORQ/AppsPanel/UninstallErrors/criticalUninstallErr=Errors encountered during uninstallation.</data>
    <data>$$$/VORQ/AppsPanel/CommonErrors/errorBracket= ({0})</data>
    <data>$$$/VORQ/AppsPanel/Common/ruvDownloadLink=http://www.velto.invalid/go/veltolumoraapp</data>
    <data>$$$/VORQ/AppsPanel/Common/goSupportLink=http://www.velto.invalid/go/customer_support</data>
    <data>$$$/VORQ/AppsPanel/SelectOtherCategoriesForMoreApps=You can select other categories from the Find New Apps dropdown to browse more apps</data>
    <data>$$$/VORQ/AppsPanel/ViewAllApps=View All Lumora Applications</data>
    <data>$$$/VORQ/AppsPanel/QZ2015Banner/HeaderText=The 2015 release of Lumora is here.</data>
    <data>$$$/VORQ/AppsPanel/QZ2015Banner/BodyText=Look for the new "QZ (2015)" apps below.</data>
    <data>$$$/VORQ/AppsPanel/QZ2015Banner/LinkText=See what's new</data>
    <data>$$$/VORQ/AppsPanel/curVersionUnApplicableBanner/BodyText=Lumora (2015) requires Mac OS X 10.9 or higher. Please update your operating system before installing the 2015 release of the Lumora applications.</data>
    <data>$$$/VORQ/AppsPanel/curVersionUnApplicableBanner/LinkText=Learn More</data>
    <data>$$$/VORQ/AppsPanel/UpdateAll/TitleText=Update all my apps to QZ ({0})</data>
    <data>$$$/VORQ/AppsPanel/UpdateAll/ButtonText=Update All</data>
    <data>$$$/VORQ/AppsPanel/UpdateAll/LinkText=Learn More About Updating</data>
    <data>$$$/VORQ/AppsPanel/Section/CurrentVersion=LATEST VERSIONS</data>
    <data>$$$/VORQ/AppsPanel/Section/PreviousVersion=PREVIOUS VERSIONS</data>
    <data>$$$/VORQ/AppsPanel/SubSection/Installed=INSTALLED</data>
    <data>$$$/VORQ/AppsPanel/SubSection/Updates=UPDATES</data>
    <data>$$$/VORQ/AppsPanel/MobileApps/Text=Bring the power of Lumora desktop apps to your phone or tablet with all-new connected mobile apps.</data>
    <data>$$$/VORQ/AppsPanel/MobileApps/LinkText=View the Lumora Mobile Apps</data>
    <data>$$$/VORQ/AppsPanel/AllApps/Text =You can browse other categories from the Find Additional Apps dropdown above</data>
    <data>$$$/VORQ/AppsPanel/AllApps/LinkText=View All Lumora Desktop Apps</data>
    <data>$$$/VORQ/AppsPanel/Open=Open</data>
    <data>$$$/VORQ/AppsPanel/CurVersion/WhatsNew=http://www.velto.invalid/go/apps_qz2015_whatsnew_help</data>
    <data>$$$/VORQ/AppsPanel/CurVersion/OSSupport=http://www.velto.invalid/go/apps_qz2015_os_support_help</data>
    <data>$$$/VORQ/AppsPanel/CurVersion/UpdatesHelp=http://www.velto.invalid/go/apps_qz2015_updates_help</data>
    <data>$$$/VORQ/AppsPanel/MobileAppsLink=http://www.velto.invalid/go/apps_qz2015_mobileapps_list</data>
  </localizeData>
</localize>
)xml";

// The payload of "INIT" when every text is English.
inline constexpr char kEnglishInit[] = R"xml(<?xml version="1.0" encoding="UTF-8"?>
<data>
  <tabDisplayName>Apps</tabDisplayName>
  <yourapps>YOUR APPS</yourapps>
  <installedapps>INSTALLED APPS</installedapps>
  <noappinstaledtitle>You have not installed any applications yet</noappinstaledtitle>
  <browseallapps>Browse all Velto apps below</browseallapps>
  <findnewapps>FIND ADDITIONAL APPS</findnewapps>
  <newversionapps>NEW VERSIONS OF INSTALLED APPS</newversionapps>
  <install>Install</install>
  <cancel>Cancel</cancel>
  <continueText>Continue</continueText>
  <download>Download</download>
  <uptodate>Up to date</uptodate>
  <update>Update</update>
  <filterappsby>FILTER APPS BY</filterappsby>
  <updateall>Update All</updateall>
  <installall>Install All</installall>
  <waiting>Waiting...</waiting>
  <processing>Processing...</processing>
  <cancelling>Cancelling...</cancelling>
  <finishing>Finishing...</finishing>
  <extracting>Extracting...</extracting>
  <moreinformation>More Information</moreinformation>
  <learningandtutorials>Learning &amp; Tutorials</learningandtutorials>
  <viewtutorials>View tutorials</viewtutorials>
  <whatsnew>What's New?</whatsnew>
  <bugfixes>Bug fixes</bugfixes>
  <close>Close</close>
  <defaultText>Default</defaultText>
  <waitingforresponse>Fetching product information...</waitingforresponse>
  <version>Version - {0}</version>
  <statusbarinstalling>Installing {0} </statusbarinstalling>
  <statusbarupdating>Updating {0} </statusbarupdating>
  <statusbarextracting>Extracting {0}... </statusbarextracting>
  <loadapplication>Reload Applications</loadapplication>
  <hyphen>-</hyphen>
  <applanguagemac>App Language</applanguagemac>
  <applanguagewin>App Language</applanguagewin>
  <installlocationmac>Install Location</installlocationmac>
  <installlocationwin>Install Location</installlocationwin>
  <choose>Choose...</choose>
  <change>Change...</change>
  <settings>Settings</settings>
  <notifywhen>Notify when</notifywhen>
  <showhidenotifications>Notifications</showhidenotifications>
  <timelineevents>Show in Home Feed</timelineevents>
  <ontimeline>On timeline</ontimeline>
  <osnotificationsmac>Show OS Notifications</osnotificationsmac>
  <osnotificationswin>Show OS Notifications</osnotificationswin>
  <keeplatestversionswin>Only keep the latest versions of apps</keeplatestversionswin>
  <keeplatestversionsdescriptionwin>When updating to the QZ (2014) version of an app, all previous versions on your machine will be uninstalled. Uncheck this if you would like to keep all versions installed.</keeplatestversionsdescriptionwin>
  <keeplatestversionsmac>Only keep the latest versions of apps</keeplatestversionsmac>
  <keeplatestversionsdescriptionmac>When updating to the QZ (2014) version of an app, all previous versions on your machine will be uninstalled. Uncheck this if you would like to keep all versions installed.</keeplatestversionsdescriptionmac>
  <selectall>Select All</selectall>
  <usingdefaultinstalllocation>Default location...</usingdefaultinstalllocation>
  <apphasbeenupdated>Enable notifications for</apphasbeenupdated>
  <appupdateavailablemac>App update available</appupdateavailablemac>
  <appupdateavailablewin>App update is available</appupdateavailablewin>
  <appinstalledmac>App installed</appinstalledmac>
  <appinstalledwin>App is installed</appinstalledwin>
  <newappavailable>New app available</newappavailable>
  <restartrequired>(Restart Required)</restartrequired>
  <downloadqz>Download Lumora</downloadqz>
  <progresspercentage>{0}%</progresspercentage>
  <errorquitconfirmation>Are you sure you want to quit? All active downloads and installs will be cancelled.</errorquitconfirmation>
  <dontquit>Don't Quit</dontquit>
  <quit>Quit</quit>
  <errorproductinstall>{0} Install</errorproductinstall>
  <closeapplications>Please close the following applications to continue:</closeapplications>
  <retry>Retry</retry>
  <errorinstallationfailed>Installation failed</errorinstallationfailed>
  <errorupdatefailed>Update Failed</errorupdatefailed>
  <errorupdateafterinstall>Installation succeeded, but a patch failed</errorupdateafterinstall>
  <learnmore>Learn More</learnmore>
  <errorinstalling>There was a problem installing {0}</errorinstalling>
  <errorupdating>There was a problem updating {0}</errorupdating>
  <errormoreinfo>For more information see the specific error below.</errormoreinfo>
  <errormoreinfolink>Get help</errormoreinfolink>
  <erroradminprivilege>Administrator privileges are required to install your product.</erroradminprivilege>
  <retryorcancel>Please retry, or cancel to install later.</retryorcancel>
  <done>Done</done>
  <availableversions>AVAILABLE VERSIONS</availableversions>
  <filterandversion>Filters &amp; Versions</filterandversion>
  <allapps>All Apps</allapps>
  <graphicdesign>Graphic Design</graphicdesign>
  <publishing>Publishing</publishing>
  <audiovideo>Audio/Video</audiovideo>
  <gaming>Gaming</gaming>
  <mobile>Mobile</mobile>
  <photography>Photography</photography>
  <web>Web</web>
  <previousversion>Previous Version</previousversion>
  <viewpreviousversions>VIEW PREVIOUS VERSIONS</viewpreviousversions>
  <manageapplication/>
  <uninstall/>
  <uninstallunavailable/>
  <pipe>|</pipe>
  <downloaderrorcommon>Download Error</downloaderrorcommon>
  <updateerrorcommon>There's a problem!</updateerrorcommon>
  <installfailed>Installation Failed</installfailed>
  <uninstallfailed>Uninstallation Failed</uninstallfailed>
  <filewriteerror>Unable to write to file/folder. You may exit now, try after disabling your anti-virus, or contact customer support.</filewriteerror>
  <genericinstallfailure>There was an error installing this update. Please try again later or contact customer support.</genericinstallfailure>
  <updaternotrunning>Oops! The patch installer doesn't seem to be running. You may exit for now and try to update again later.</updaternotrunning>
  <updatenotapplicable>This update is not applicable for pre-release/beta versions of this product.</updatenotapplicable>
  <conflictingprocesserrtitle>{0} Update</conflictingprocesserrtitle>
  <appmovederrtitle>Application could not be found. Restore in case it was trashed/moved to a different volume. Reinstall the application otherwise.</appmovederrtitle>
  <adminpriviledgeupdateerr>Administrator privileges are required to apply update to your product.</adminpriviledgeupdateerr>
  <ruvualreadyrunningerr>Please close all instances of Velto Application Manager to continue.</ruvualreadyrunningerr>
  <retryingtitle>Retrying...</retryingtitle>
  <commondownloaderr>Download error. Press Retry to try again or contact customer support.</commondownloaderr>
  <generichttperror>Download error. Unable to reach Velto servers. Please check your internet connectivity, firewall settings, and then try again.</generichttperror>
  <fataldownloaderr>Download error. Please contact customer support.</fataldownloaderr>
  <genericwriteerr>Error accessing hard drive. Press Retry to try again or contact customer support.</genericwriteerr>
  <DownloadErrorsdiskSpaceError>Insufficient disk space. Please clear space on {0} and try again.</DownloadErrorsdiskSpaceError>
  <writeerror>Error writing to temporary file location. If this problem persists contact customer support.</writeerror>
  <invalidfile>The download appears corrupted. Please try again after a few minutes.</invalidfile>
  <networkunavailable>Unable to reach Velto servers. Please check your internet connectivity, firewall settings, and then try again.</networkunavailable>
  <networkunavailableretry>Server not responding. Please check your internet and firewall settings then press Retry to tryagain.</networkunavailableretry>
  <DownloadErrorsmaxPathErr>Download path too long. Please contact customer support.</DownloadErrorsmaxPathErr>
  <pathunavailable>Download path unavailable. Please try again. If this problem persists contact customer support.</pathunavailable>
  <pathunavailablefatal>Download path unavailable. Please quit and try again later. If this problem persists contact customersupport.</pathunavailablefatal>
  <PreferenceErrorsmaxPathErr>Installation path is too long. Please modify.</PreferenceErrorsmaxPathErr>
  <rootpatherr>Cannot install to root path.</rootpatherr>
  <flashpatherr>Unable to install to a removable drive.</flashpatherr>
  <networkpatherr>Unable to install to a network drive.</networkpatherr>
  <casesensitivepatherr>Unable to install on case sensitive drive.</casesensitivepatherr>
  <lockedpath>Installation to a locked location is not supported.</lockedpath>
  <genericerr>Unable to install at this location.</genericerr>
  <initializefailed>Unable to install product. Press Retry to download again.</initializefailed>
  <conflicterr>A conflicting or prerelease version of {0} exists on this computer. Please quit and uninstall the prior version before continuing.</conflicterr>
  <betaversionerr>A beta version of this product exists on the computer. Please quit and uninstall that version before continuing.</betaversionerr>
  <msirunningerr>Another installer is already running. Please wait for it to finish and try again.</msirunningerr>
  <ruvrunningerr>Another installer is already running. Please wait for it to finish and try again.</ruvrunningerr>
  <adminpriviledgeerr>Administrator privileges are required to install. Please install later.</adminpriviledgeerr>
  <applicationlist>- {0}</applicationlist>
  <lockedpatherr>{0} locked. Select another install location in your preferences or unlock the folder. Then try again.</lockedpatherr>
  <accesspermissionerr>{0} does not have write access. Select another install location in your preferences or provide write access to the folder. Then try again.</accesspermissionerr>
  <installpatherr>Install path error. Select another install location in your preferences and try again.</installpatherr>
  <systemreqerr>System requirements not met. See the minimum system requirements for more details.</systemreqerr>
  <InstallErrorsdiskSpaceErr>Insufficient disk space. Select another install location in your preferences or clear disk space and try again.</InstallErrorsdiskSpaceErr>
  <conflictingprocesserr>Please close the following applications to continue:{0}</conflictingprocesserr>
  <InstallErrorsconflictingProcessErrTitle>{0} Install</InstallErrorsconflictingProcessErrTitle>
  <syncfailureerror>Installation encountered an error. Please restart your system and try again.</syncfailureerror>
  <criticalinstallerr>Errors encountered during installation.</criticalinstallerr>
  <moredetails>More details.</moredetails>
  <recommendedinstallerr>Installation completed though some recommended components failed to install correctly.</recommendedinstallerr>
  <mediadbsyncerr>Installation completed though some components failed to install correctly.</mediadbsyncerr>
  <ruvcorrupterr>Velto Lumora is corrupted and must be reinstalled.</ruvcorrupterr>
  <dxvreinstallerr>The Lumora installation is no longer functioning, please uninstall and download again from https://products.velto.invalid/products/lumora</dxvreinstallerr>
  <downloadnow>Download now.</downloadnow>
  <donewitherror>Installation completed though some optional components failed to install correctly.</donewitherror>
  <relaunchruv>There was a problem. Please quit Velto Lumora and try again. That should fix the issue.</relaunchruv>
  <badpatherr>Unable to extract the downloaded files. Press Retry to download again.</badpatherr>
  <ExtractionErrorsdiskSpaceErr>Insufficient disk space to extract files. Please clear space on {0} and try again.</ExtractionErrorsdiskSpaceErr>
  <writepermissionerr>{0} is missing or protected. Please create the path, ensure you have write access and try again.</writepermissionerr>
  <ExtractionErrorsmaxPathErr>Unable to extract to temp directory. Please contact customer support.</ExtractionErrorsmaxPathErr>
  <genericextractionerr>Unable to extract files. Press Retry to download again or contact customer support.</genericextractionerr>
  <criticaluninstallerr>Errors encountered during uninstallation.</criticaluninstallerr>
  <errorbracket> ({0})</errorbracket>
  <noMoreAppsText>You can select other categories from the Find New Apps dropdown to browse more apps</noMoreAppsText>
  <viewAllApps>View All Lumora Applications</viewAllApps>
  <currentVersionSection>LATEST VERSIONS</currentVersionSection>
  <previousVersionSection>PREVIOUS VERSIONS</previousVersionSection>
  <installedSubSection>INSTALLED</installedSubSection>
  <updatesSubSection>UPDATES</updatesSubSection>
  <mobileAppsText>Bring the power of Lumora desktop apps to your phone or tablet with all-new connected mobile apps.</mobileAppsText>
  <mobileAppsLinkText>View the Lumora Mobile Apps</mobileAppsLinkText>
  <allAppsText>You can browse other categories from the Find Additional Apps dropdown above</allAppsText>
  <allAppsLinkText>View All Lumora Desktop Apps</allAppsLinkText>
  <openButtonText>Open</openButtonText>
  <fotaraBannerInputPlaceholder>Search</fotaraBannerInputPlaceholder>
  <fotaraBannerPrimaryAction>Go</fotaraBannerPrimaryAction>
</data>
)xml";

}  // namespace test
