-- Working copies of a run (a...) and snapshots of each period (z...). They have the columns of their masters and are
-- called after them, so that they also get those that a master gets later (routines/000_FitCopy.sql). The joins keep identities out: the rows
-- bring their numbers with them.

select m.* into akdaPracPom from kdaPracPom m cross join (select 0 as nothing) n where 1 = 0
GO
alter table akdaPracPom add primary key (kdaId)
GO
create index akdaPracPom_kda_kdoId on akdaPracPom (kda_kdoId)
GO

select m.* into akdSrazky from kdSrazky m cross join (select 0 as nothing) n where 1 = 0
GO
alter table akdSrazky add primary key (kdsId)
GO
create index akdSrazky_kds_kdoId on akdSrazky (kds_kdoId)
GO

-- The run adds rows of its own here.
select * into avkpPodklPrum from vkpPodklPrum where 1 = 0
GO
alter table avkpPodklPrum add primary key (vkpId)
GO
create index avkpPodklPrum_vkp_kdaId_vkp_obdId on avkpPodklPrum (vkp_kdaId, vkp_obdId)
GO

select p.*, m.* into zkdOsoba from kdOsoba m cross join (select 0 as kdo_obdId) p where 1 = 0
GO
alter table zkdOsoba add primary key (kdo_obdId, kdoId)
GO

select p.*, m.* into zkdaPracPom from kdaPracPom m cross join (select 0 as kda_obdId) p where 1 = 0
GO
alter table zkdaPracPom add primary key (kda_obdId, kdaId)
GO
create index zkdaPracPom_kda_pkaId on zkdaPracPom (kda_pkaId)
GO

select p.*, m.* into zkdSrazky from kdSrazky m cross join (select 0 as kds_obdId) p where 1 = 0
GO
alter table zkdSrazky add primary key (kds_obdId, kdsId)
GO
create index zkdSrazky_kdsId on zkdSrazky (kdsId)
GO

select p.*, m.* into zkdMesSazby from kdMesSazby m cross join (select 0 as kdm_obdId) p where 1 = 0
GO
alter table zkdMesSazby add primary key (kdm_obdId, kdmId)
GO

select p.*, m.* into zkdcKdZmeny from kdcKdZmeny m cross join (select 0 as kdc_obdId) p where 1 = 0
GO
alter table zkdcKdZmeny add primary key (kdc_obdId, kdcId)
GO

select p.*, m.* into zsaaProfese from saaProfese m cross join (select 0 as saa_obdId) p where 1 = 0
GO
alter table zsaaProfese add primary key (saa_obdId, saaId)
GO

select p.*, m.* into zmdaMesData from mdaMesData m cross join (select 0 as mda_obdId) p where 1 = 0
GO
alter table zmdaMesData add primary key (mda_obdId, mdaId)
GO

select p.*, m.* into zmdNemDav from mdNemDav m cross join (select 0 as mdn_obdId) p where 1 = 0
GO
alter table zmdNemDav add primary key (mdn_obdId, mdnId)
GO

select p.*, m.* into zmdVydelky from mdVydelky m cross join (select 0 as mdv_obdId) p where 1 = 0
GO
alter table zmdVydelky add primary key (mdv_obdId, mdvID)
GO
